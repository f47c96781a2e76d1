#include "model/analytics/TrackingCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/messages/EngineNotificationData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "net/ServerTimeManager.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("LogNotificationClientActionsCmd");

VANTREL_TYPE(PushNotificationClientAction, Object,
    FIELD(PushNotificationTypeId, "t"),
    FIELD(LocalNotification, "l"),
    FIELD(ActionId, "a"),
    FIELD(ReceivingDate, "d"),
    FIELD(GroupId, "gi"),
    FIELD(CampaignId, "c"),
    FIELD(CampaignRevisionId, "re"),
    FIELD(CampaignRunId, "cr"),
    FIELD(GroupLabel, "ab"),
    FIELD(DeeplinkTarget, "dt"),
    FIELD(DeeplinkSource, "ds"))

VANTREL_TYPE(LogNotificationClientActionsInput, Object,
    FIELD(Actions, "a"),
    FIELD(Settings, "s"))

VANTREL_TYPE(LogViralitySharingInput, Object,
    FIELD(PlatformId, "p"),
    FIELD(FormType, "f"),
    FIELD(QuestId, "qi"),
    FIELD(ShareAction, "a"),
    FIELD(ApplicationName, "an"))

VANTREL_TYPE(TrackRateResultInput, Object,
    FIELD(UserId, "i"),
    FIELD(IsGood, "g"),
    FIELD(Action, "a"),
    FIELD(Mark, "m"))

/// Creates the request that reports how the player has reacted to notifications. The clock of the device can be wrong,
/// so the function converts the date on which each notification arrived to the server's time. It changes only its own
/// copies of the actions.
static Ref<LogNotificationClientActionsInput> MakeInput(const List<Ref<PushNotificationClientAction>>& actions) {
    auto input = New<LogNotificationClientActionsInput>();
    input->Actions = Clone(actions);
    const auto user = AppModel::ReadUser();
    const TimeSpan deviceOffset = System::Clock().UtcNow() - AppModel::ServerTime().UtcNow();
    for (const auto& action : input->Actions)
        if (action->ReceivingDate) *action->ReceivingDate -= deviceOffset;
    if (const auto& data = user.RawGameData()->EngineNotificationData) input->Settings = data->NotificationSettings;
    return input;
}

LogNotificationClientActionsCmd::LogNotificationClientActionsCmd(const List<Ref<PushNotificationClientAction>>& actions)
    : GameCmd("EngineNotificationManager.LogNotificationClientActions", MakeInput(actions)) {
    Log.InfoFormat("Tracking {0} notifications", actions.Count());
}

void LogNotificationClientActionsCmd::OnError(const Ref<FaultDto>&) {
    if (!ExplicitlyAborted()) LogFault();
}

/// Creates the request that reports that the player has shared a link to the game, or has only tapped the button for
/// it. `appName` is the application with which the link was shared.
static Ref<LogViralitySharingInput> MakeInput(int32_t formType, bool buttonClicked, const String& appName,
                                              std::optional<int64_t> questId) {
    auto input = New<LogViralitySharingInput>();
    const auto device = AppModel::Settings().Device();
    switch (device ? device->GetOsType() : DeviceOSId::None) {
    case DeviceOSId::iOs: input->PlatformId = PlatformId::iOS; break;
    case DeviceOSId::Android: input->PlatformId = PlatformId::Android; break;
    default: break;
    }
    input->FormType = formType;
    input->QuestId = questId;
    constexpr int32_t Clicked = 0, Shared = 1;
    input->ShareAction = buttonClicked ? Clicked : Shared;
    input->ApplicationName = appName;
    return input;
}

LogViralitySharingCmd::LogViralitySharingCmd(int32_t formType, bool buttonClicked, const String& appName,
                                             std::optional<int64_t> questId)
    : GameCmd("LogAppLinkSent", MakeInput(formType, buttonClicked, appName, questId)) {}

static Ref<TrackRateResultInput> MakeInput(RateType type, int32_t mark, bool isGood) {
    auto input = New<TrackRateResultInput>();
    input->UserId = AppModel::UserId();
    input->IsGood = isGood;
    input->Action = type;
    input->Mark = mark;
    return input;
}

TrackRateResultCmd::TrackRateResultCmd(RateType type, int32_t mark, bool isGood)
    : GameCmd("TrackApplicationRate", MakeInput(type, mark, isGood)) {}

}
