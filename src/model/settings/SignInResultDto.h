#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class AllianceNote;
class AllianceTacticsNormalizableData;
class BillingSettings;
class DynamicMinesConfiguration;
class EffectiveTechnologyLevelHistoryItem;
class GlobalEvent;
class GlobalMessage;
class IapProduct;
class LocationNote;
class Quest;
class Resources;
class ServerInfo;
class SubscriptionDto;
class User;
class UserNote;

/// What the game server tells a player who signs in.
class SignInResultDto : public Object {
    VANTREL_OBJECT(SignInResultDto)
    /// Where to sign in instead; nothing else is of use then.
    String RedirectionSegmentAddress;
    String SessionId;
    String LocaleName;
    /// Names the configuration in force.
    String StaticDataHash;
    int32_t SegmentId = 0;
    DateTime ServerTime;
    int32_t ChatUsersPerRadioRoom = 0;
    int32_t ChatUsersPerRegionalRoom = 0;
    int32_t ChatMaxMessagesPerRoom = 0;
    bool AutoRefreshEnabled = false;
    bool IsNewUser = false;
    Ref<vantrel::User> User;
    List<int64_t> UserFriendIds;
    /// See the class of this name.
    List<String> SignInParameters;
    Ref<BillingSettings> EngineBilling;
    // What the store has for real money; the subscriptions by their ids.
    List<Ref<IapProduct>> EngineProducts;
    Dictionary<int32_t, Ref<SubscriptionDto>> ActiveSubscriptions;
    /// The newest there is.
    int32_t LastClientVersion = 0;
    std::optional<bool> VipLevelUp;
    List<int32_t> AbTestGroupIds;
    Ref<vantrel::DynamicMinesConfiguration> DynamicMinesConfiguration;
    Ref<Resources> DynamicMineResourcesCoeff;
    String ReferralData;
    Ref<vantrel::ServerInfo> ServerInfo;
    std::optional<int64_t> JournalLastClientRecordId;
    bool SubscriptionExposureEnabled = false;
    // Of whom the player has to do with.
    List<Ref<UserNote>> UserNotes;
    List<Ref<LocationNote>> LocationNotes;
    List<Ref<AllianceNote>> AllianceNotes;
    List<Ref<GlobalMessage>> LastGlobalMessages;
    List<Ref<GlobalMessage>> ServiceGlobalMessages;
    /// Gold to bring one of the troops back, by their regular type.
    Dictionary<int32_t, double> ResurrectionPrices;
    List<Ref<const Quest>> Quests;
    List<Ref<const GlobalEvent>> ActiveStaticDiscounts;
    List<Ref<const GlobalEvent>> UpcomingStaticDiscounts;
    List<Ref<const GlobalEvent>> UpcomingGlobalEventQuests;
    List<Ref<const GlobalEvent>> ActiveGeneralsEvents;
    List<Ref<const GlobalEvent>> UpcomingGeneralsEvents;
    /// Absent for a player without an alliance.
    Ref<AllianceTacticsNormalizableData> AllianceNormalizableData;
    /// Of its city; counts until the city is loaded.
    List<Ref<EffectiveTechnologyLevelHistoryItem>> AllianceCityEffectiveTechnologyLevelHistory;

    SignInResultDto();
    ~SignInResultDto() override;

    /// Into `AppModel::Settings()`. Throws for values that the game can't do without.
    void UpdateSettings() const;
};

}
