/*
 * Merges what the server sends into the player's state. Update() handles a complete state in a
 * fixed order: the map position, the other members, the records that belong to single features,
 * the notification of the wrappers, and finally the revision. For each member, an entry in
 * `UserRecord` decides whether a merge function runs or the value is just copied.
 * UpdateOnPartialUserRefresh() handles an answer without a state and changes only the revision.
 */
#include "model/player/UserGameData.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/UserAllianceData.h"
#include "model/army/UserHospitalData.h"
#include "model/army/UserTroopsData.h"
#include "model/economy/DrawingArchive.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/TechnologyCenter.h"
#include "model/economy/TradingCenter.h"
#include "model/economy/UserFutureCityData.h"
#include "model/economy/UserResourcesConversionData.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/heroes/UserInventoryData.h"
#include "model/heroes/UserMonstersData.h"
#include "model/heroes/UserSkillData.h"
#include "model/heroes/UserWisdomSkillsData.h"
#include "model/map/MapPos.h"
#include "model/map/MapWrapper.h"
#include "model/map/UserMapData.h"
#include "model/map/UserNoteManager.h"
#include "model/map/UserOccupationData.h"
#include "model/map/UserRaidData.h"
#include "model/map/UserWorldData.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserDailyRewardData.h"
#include "model/market/UserSubscriptionData.h"
#include "model/market/UserVipData.h"
#include "model/market/UserVipSupportData.h"
#include "model/messages/EngineNotificationData.h"
#include "model/messages/KnownUsersData.h"
#include "model/messages/UserGlobalMessageData.h"
#include "model/messages/UserInvitationData.h"
#include "model/messages/UserMessageData.h"
#include "model/player/ConstructionData.h"
#include "model/player/UserAccount.h"
#include "model/player/UserClanData.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserPart.h"
#include "model/player/UserStatsData.h"
#include "model/player/UserUIData.h"
#include "model/quests/UserQuestData.h"
#include "model/sector/Sector.h"
#include "model/sector/UserCharacterData.h"
#include "model/sector/UserCitySkinData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("UserGameData");

// An update that takes this many milliseconds or more is logged as a warning.
static constexpr int64_t SlowMs = 101;

// The second argument is the member's name in the JSON, so it must match what the server sends.
// `_normalizableList` isn't registered, so the loop over the members in Update() doesn't touch it.
VANTREL_TYPE(UserGameData, UserRecords,
    FIELD(Revision, "r"),
    FIELD(NormalizationTime, "t"),
    FIELD(Account, "a"),
    FIELD(MapPos, "map"),
    FIELD(MapStateId, "ms"),
    FIELD(ChangingToMapPos, "map2"),
    FIELD(MapData, "ud"),
    FIELD(CommonData, "cd"),
    FIELD(MessageData, "md"),
    FIELD(Sector, "sd"),
    FIELD(TroopsData, "td"),
    FIELD(TradingCenter, "rd"),
    FIELD(TechnologyCenter, "hd"),
    FIELD(DrawingArchive, "dd"),
    FIELD(WorldData, "wd"),
    FIELD(ConstructionData, "ad"),
    FIELD(KnownUsersData, "ku"),
    FIELD(StatsData, "pd"),
    FIELD(CitySkinsData, "sk"),
    FIELD(AllianceData, "aa"),
    FIELD(QuestData, "qd"),
    FIELD(BlackMarketData, "bm"),
    FIELD(RaidData, "ra"),
    FIELD(SkillData, "sa"),
    FIELD(ResourcesConversionData, "bc"),
    FIELD(GlobalMessagesData, "gm"),
    FIELD(VipData, "vd"),
    FIELD(VipSupportData, "vs"),
    FIELD(InvitationData, "id"),
    FIELD(InventoryData, "vn"),
    FIELD(CharacterData, "ap"),
    FIELD(EngineNotificationData, "u"),
    FIELD(EffectData, "ef"),
    FIELD(UiData, "uu"),
    FIELD(DragonData, "dr"),
    FIELD(ClanData, "ld"),
    FIELD(OccupationData, "od"),
    FIELD(ExternalSlotsData, "ebd"),
    FIELD(HospitalData, "rsd"),
    FIELD(WisdomSkillsData, "ws"),
    FIELD(GeneralsData, "grd"),
    FIELD(MonstersData, "umd"),
    FIELD(DailyRewardData, "ar"),
    FIELD(FutureCityData, "fc"),
    FIELD(SubscriptionData, "su"))

/// Existing objects are updated and not replaced, so screens can keep references to them.
void UserGameData::Update(UserEditGuard& user, const Ref<UserGameData>& other) {
    const TimeSpan startTime = System::Clock().Elapsed();
    // Must run while `MapPos` still holds the old position, which is needed to detect a move and
    // to swap two bases.
    UpdateMapPos(user, other->MapPos);
    for (const auto& member : ThisType.members) {
        // Members are recognized by their offset. The position is already done, and a plain copy
        // would also take over a null, which UpdateMapPos() ignores. The revision has to wait
        // until everything else has succeeded.
        const bool isMapPos = member.offset == offsetof(UserGameData, MapPos);
        const bool isRevision = member.offset == offsetof(UserGameData, Revision);
        if (isMapPos || isRevision) continue;
        // Some members of `UserGameData` have their own merge function, which is registered in `UserRecord`.
        if (const auto* record = UserRecord::Find(member))
            record->Merge(user, *this, *other);
        else
            UpdatableUtils::CopyMember(member, this, other.Get());
    }
    // Data that only one feature uses isn't a member of `UserGameData`. The feature registers it as an `OwnUserRecord`.
    for (const auto* record : Registered<OwnUserRecord>()) record->Merge(user, *this, *other);
    // This comes after both merges, so that a wrapper that reads the data of other features finds
    // them already merged. Only `Revision` is still the old one at this point.
    for (const auto& part : user.Parts()) part->UpdateOnFullUserRefresh();

    // Set the revision last. If something fails before, the server sends the changes again.
    Revision = other->Revision;

    // The division drops fractions of a millisecond, so 100.9 ms counts as 100 and isn't logged,
    // while 101.0 ms is.
    const int64_t durationMs = (System::Clock().Elapsed() - startTime).Ticks() / TimeSpan::TicksPerMillisecond;
    if (durationMs >= SlowMs) Log.WarnFormat("FULL USER UPDATE (too slow): {0} ms", durationMs);
}

/// Moves the player's base to a new position on the map. Also changes the position in the public data, from which the
/// map is drawn.
void UserGameData::UpdateMapPos(UserEditGuard& user, const Ref<vantrel::MapPos>& pos) {
    // Without a position from the server, the current one stays. An equal position must stop here
    // too, or each complete refresh would raise the event and change the public data for nothing.
    if (!pos || AreEqual(MapPos, pos)) return;
    // The first position that the client receives isn't a move. There is no old position to swap,
    // so the public data stay as they are and only the event below is raised.
    if (MapPos) {
        auto& notes = AppModel::UserNotes();
        // Without `SectorTeleportationV2`, players can move to a position where another player's base is. That base
        // then gets their old position.
        if (Features()->SectorTeleportationV2->Enabled)
            notes.UpdateMapPos(user.Id(), pos);
        else
            notes.SwapMapPos(user.Id(), MapPos, pos);
    }
    // Not earlier, because SwapMapPos() needs the old position. The event follows, so that its
    // handlers find the new one.
    MapPos = pos;
    user.Map().OnMapPosChanged.Enqueue();
}

// The time itself isn't stored here, only its presence matters. For example, revision 42 without a
// time sets `Revision` to 42 and returns false. The revision is stored in both cases, so a caller
// that gets false can't use the old number any more.
bool UserGameData::UpdateOnPartialUserRefresh(int64_t revision, std::optional<DateTime> normalizationTime) noexcept {
    Revision = revision;
    return normalizationTime.has_value();
}

}
