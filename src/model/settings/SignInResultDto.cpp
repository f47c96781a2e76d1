/*
 * Maps the short keys of a sign-in response to members and then spreads its settings over the
 * running client. The type table ties each member to its key. UpdateSettings() reads the filled
 * object, without changing its members, and replaces the app-wide settings group by group: game
 * server first, then failover, features, log service and billing.
 */
#include "model/settings/SignInResultDto.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceTacticsData.h"
#include "model/alliance/LocationCityData.h"
#include "model/map/DynamicMinesConfiguration.h"
#include "model/map/LocationNote.h"
#include "model/map/UserNote.h"
#include "model/messages/GlobalMessage.h"
#include "model/payments/BillingSettings.h"
#include "model/payments/Products.h"
#include "model/player/Resources.h"
#include "model/player/User.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/Quest.h"
#include "model/settings/FeatureSettings.h"
#include "net/CommandAction.h"
#include "net/HttpFailoverByGameServer.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/side/LogServiceSettings.h"

namespace vantrel {

// The quoted keys must match what the server sends and stay unique within this table. Some differ
// by one letter: "ug" is `UpcomingGeneralsEvents`, but "uge" is `UpcomingGlobalEventQuests`.
VANTREL_TYPE(SignInResultDto, Object,
    FIELD(RedirectionSegmentAddress, "r"),
    FIELD(SessionId, "k"),
    FIELD(LocaleName, "c"),
    FIELD(StaticDataHash, "s"),
    FIELD(SegmentId, "i"),
    FIELD(ServerTime, "t"),
    FIELD(ChatUsersPerRadioRoom, "chu"),
    FIELD(ChatUsersPerRegionalRoom, "chr"),
    FIELD(ChatMaxMessagesPerRoom, "chm"),
    FIELD(AutoRefreshEnabled, "auto"),
    FIELD(IsNewUser, "n"),
    FIELD(User, "u"),
    FIELD(UserFriendIds, "f"),
    FIELD(SignInParameters, "z"),
    FIELD(EngineBilling, "ub"),
    FIELD(EngineProducts, "up"),
    FIELD(ActiveSubscriptions, "su"),
    FIELD(LastClientVersion, "lv"),
    FIELD(VipLevelUp, "vl"),
    FIELD(AbTestGroupIds, "j"),
    FIELD(DynamicMinesConfiguration, "dmc"),
    FIELD(DynamicMineResourcesFactors, "dmr"),
    FIELD(ReferralData, "ref"),
    FIELD(ServerInfo, "si"),
    FIELD(JournalLastClientRecordId, "lci"),
    FIELD(SubscriptionExposureEnabled, "se"),
    FIELD(UserNotes, "o"),
    FIELD(LocationNotes, "l"),
    FIELD(AllianceNotes, "y"),
    FIELD(LastGlobalMessages, "lm"),
    FIELD(ServiceGlobalMessages, "sgm"),
    FIELD(ResurrectionPrices, "rp"),
    FIELD(Quests, "q"),
    FIELD(ActiveStaticDiscounts, "asd"),
    FIELD(UpcomingStaticDiscounts, "usd"),
    FIELD(UpcomingGlobalEventQuests, "uge"),
    FIELD(ActiveGeneralsEvents, "age"),
    FIELD(UpcomingGeneralsEvents, "ug"),
    FIELD(AllianceNormalizableData, "and"),
    FIELD(AllianceCityEffectiveTechnologyLevelHistory, "ctl"))

SignInResultDto::SignInResultDto() = default;
// Defined here because the header only forward-declares the classes behind many `Ref` members.
SignInResultDto::~SignInResultDto() = default;

/// Two classes keep their own settings: `HttpFailoverByGameServer`, which repeats failed requests, and
/// `CommandActionExtensions`, which records the steps of commands for the log service.
void SignInResultDto::UpdateSettings() const {
    auto& settings = AppModel::Settings();
    // Dereferences `User`, so it must be set. Don't call this function for a response that only
    // redirects to another server.
    settings.GameServer()->Update({.Locale = LocaleName,
                                   .UserId = User->Id,
                                   .SessionId = SessionId,
                                   .LastClientVersion = LastClientVersion,
                                   .SegmentId = SegmentId,
                                   .Info = ServerInfo});
    // The qualified name is needed because the member `SignInParameters` hides the class of the
    // same name.
    HttpFailoverByGameServer::Initialize(
        vantrel::SignInParameters(SignInParameters).GetValueJson<FailoverSettings>("failover:"));
    // Nothing is rolled back: if this throws, the game server and failover settings are already
    // new, while features, log service and billing keep their earlier values.
    const auto features = New<FeatureSettings>(*this);
    settings.SetFeatures(features);
    settings.DisabledLanguages = features->DisabledLanguages;
    settings.SetCanUseSupport(features->CanUseSupport);
    const auto logService = LogServiceSettings::Create(SignInParameters);
    settings.SetLogService(logService);
    // Both flags come from the object stored above, so command recording matches the log service
    // settings of this sign-in.
    CommandActionExtensions::SetUp(logService->IsEnabled(), logService->StackTraceEnabled);
    // `EngineProducts` and `ActiveSubscriptions` aren't passed on here.
    settings.SetBilling(EngineBilling);
}

}
