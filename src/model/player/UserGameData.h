#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "model/map/MapStateId.h"
#include "model/player/UserRecords.h"

namespace vantrel {

class INormalizable;
class UserEditGuard;
class ConstructionData;
class DrawingArchive;
class EffectData;
class EngineNotificationData;
class ExternalSlotsData;
class KnownUsersData;
class MapPos;
class Sector;
class TechnologyCenter;
class TradingCenter;
class UserAccount;
class UserAllianceData;
class UserBlackMarketData;
class UserCharacterData;
class UserCitySkinData;
class UserClanData;
class UserCommonData;
class UserDailyRewardData;
class UserDragonData;
class UserFutureCityData;
class UserGeneralsData;
class UserGlobalMessageData;
class UserInventoryData;
class UserInvitationData;
class UserMapData;
class UserMessageData;
class UserMonstersData;
class UserOccupationData;
class UserQuestData;
class UserRaidData;
class UserResourcesConversionData;
class UserHospitalData;
class UserSkillData;
class UserStatsData;
class UserSubscriptionData;
class UserTroopsData;
class UserUIData;
class UserVipData;
class UserVipSupportData;
class UserWisdomSkillsData;
class UserWorldData;

/// The player's state. The client merges each update from the server into this object. Until the next update, the
/// client itself applies what happens with time, for example a finished building. Any of the parts can be null.
/// `UserPart.h` explains how parts are merged.
class UserGameData : public UserRecords {
    VANTREL_OBJECT(UserGameData)
    int64_t Revision = 0;
    DateTime NormalizationTime;
    Ref<UserAccount> Account;
    Ref<vantrel::MapPos> MapPos;
    vantrel::MapStateId MapStateId = {};
    Ref<vantrel::MapPos> ChangingToMapPos;
    Ref<UserMapData> MapData;
    Ref<UserCommonData> CommonData;
    Ref<UserMessageData> MessageData;
    Ref<vantrel::Sector> Sector;
    Ref<UserTroopsData> TroopsData;
    Ref<vantrel::TradingCenter> TradingCenter;
    Ref<vantrel::TechnologyCenter> TechnologyCenter;
    Ref<vantrel::DrawingArchive> DrawingArchive;
    Ref<UserWorldData> WorldData;
    Ref<vantrel::ConstructionData> ConstructionData;
    Ref<vantrel::KnownUsersData> KnownUsersData;
    Ref<UserStatsData> StatsData;
    Ref<UserCitySkinData> CitySkinsData;
    Ref<UserAllianceData> AllianceData;
    Ref<UserQuestData> QuestData;
    Ref<UserBlackMarketData> BlackMarketData;
    Ref<UserRaidData> RaidData;
    Ref<UserSkillData> SkillData;
    Ref<UserResourcesConversionData> ResourcesConversionData;
    Ref<UserGlobalMessageData> GlobalMessagesData;
    Ref<UserVipData> VipData;
    Ref<UserVipSupportData> VipSupportData;
    Ref<UserInvitationData> InvitationData;
    Ref<UserInventoryData> InventoryData;
    Ref<UserCharacterData> CharacterData;
    Ref<vantrel::EngineNotificationData> EngineNotificationData;
    Ref<vantrel::EffectData> EffectData;
    Ref<UserUIData> UiData;
    Ref<UserDragonData> DragonData;
    Ref<UserClanData> ClanData;
    Ref<UserOccupationData> OccupationData;
    Ref<vantrel::ExternalSlotsData> ExternalSlotsData;
    Ref<UserHospitalData> HospitalData;
    Ref<UserWisdomSkillsData> WisdomSkillsData;
    Ref<UserGeneralsData> GeneralsData;
    Ref<UserMonstersData> MonstersData;
    Ref<UserDailyRewardData> DailyRewardData;
    Ref<UserFutureCityData> FutureCityData;
    Ref<UserSubscriptionData> SubscriptionData;

    /// Merges a complete state from the server. If this fails, `Revision` keeps its old value, so that the server sends
    /// the changes again.
    void Update(UserEditGuard& user, const Ref<UserGameData>& other);
    /// Stores the number of the new revision, which the server sends if it confirms a command without the state.
    /// Returns false if the server hasn't sent its time. The caller must then do everything that it does after a
    /// complete state.
    bool UpdateOnPartialUserRefresh(int64_t revision, std::optional<DateTime> normalizationTime) noexcept;

    /// Returns the parts of the state that change with time, such as the constructions. The normalizer asks them in
    /// this order for their next event, for example the end of a construction. The list is created on the first call.
    const List<Ref<INormalizable>>& GetNormalizableList();

private:
    List<Ref<INormalizable>> _normalizableList;
    void UpdateMapPos(UserEditGuard& user, const Ref<vantrel::MapPos>& pos);
};
}
