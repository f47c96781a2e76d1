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

/// The data that the game server sends after a sign-in.
class SignInResultDto : public Object {
    VANTREL_OBJECT(SignInResultDto)
    /// The address of another server where the client must sign in. If this is set, the other members have no meaning.
    String RedirectionSegmentAddress;
    String SessionId;
    String LocaleName;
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
    /// The server's settings as texts. See the class `SignInParameters`.
    List<String> SignInParameters;
    Ref<BillingSettings> EngineBilling;
    // The products and subscriptions that players can buy for real money. The client needs only the values of
    // `ActiveSubscriptions`, not the keys.
    List<Ref<IapProduct>> EngineProducts;
    Dictionary<int32_t, Ref<SubscriptionDto>> ActiveSubscriptions;
    /// The latest version of the client.
    int32_t LastClientVersion = 0;
    std::optional<bool> VipLevelUp;
    List<int32_t> AbTestGroupIds;
    Ref<vantrel::DynamicMinesConfiguration> DynamicMinesConfiguration;
    Ref<Resources> DynamicMineResourcesFactors;
    String ReferralData;
    Ref<vantrel::ServerInfo> ServerInfo;
    std::optional<int64_t> JournalLastClientRecordId;
    bool SubscriptionExposureEnabled = false;
    // The public data of players, locations and alliances that the player's state mentions.
    List<Ref<UserNote>> UserNotes;
    List<Ref<LocationNote>> LocationNotes;
    List<Ref<AllianceNote>> AllianceNotes;
    List<Ref<GlobalMessage>> LastGlobalMessages;
    List<Ref<GlobalMessage>> ServiceGlobalMessages;
    /// The price in gold for the resurrection of one soldier, by regular troop type.
    Dictionary<int32_t, double> ResurrectionPrices;
    List<Ref<const Quest>> Quests;
    List<Ref<const GlobalEvent>> ActiveStaticDiscounts;
    List<Ref<const GlobalEvent>> UpcomingStaticDiscounts;
    List<Ref<const GlobalEvent>> UpcomingGlobalEventQuests;
    List<Ref<const GlobalEvent>> ActiveGeneralsEvents;
    List<Ref<const GlobalEvent>> UpcomingGeneralsEvents;
    /// Tactics are buffs and debuffs for a whole alliance. They change how many resources its members produce. Contains
    /// these changes, which the client needs to compute the player's resources. Null if the player has no alliance.
    Ref<AllianceTacticsNormalizableData> AllianceNormalizableData;
    /// The levels of the technologies in the alliance's city, now and at earlier times. They reduce the upkeep of
    /// troops, so the client needs them to compute the player's resources. The city's own data also contain this list,
    /// but are loaded later.
    List<Ref<EffectiveTechnologyLevelHistoryItem>> AllianceCityEffectiveTechnologyLevelHistory;

    SignInResultDto();
    ~SignInResultDto() override;

    /// Copies the settings to `AppModel::Settings()`. Throws if a required setting is invalid.
    void UpdateSettings() const;
};

}
