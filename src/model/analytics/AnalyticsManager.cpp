#include "model/analytics/AnalyticsManager.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "base/TypeName.h"
#include "core/Guarded.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "core/ModelManager.h"
#include "json/JsonMain.h"
#include "model/analytics/TrackingCommands.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "platform/analytics/GoogleAnalytics.h"
#include "platform/notifications/NotificationData.h"
#include "platform/notifications/PushNotifications.h"
#include "services/game/BaseGameCmd.h"
#include "services/game/EventAnalytics.h"

namespace vantrel {

VANTREL_MANAGER(Analytics, AnalyticsManager)

namespace {

constinit Logger Log("AnalyticsManager");

constexpr int32_t OpenFromTray = 0, OpenFromIcon = 1, OpenFromNotification = 2;

/// Returns how the player has reacted to the question to rate the game, as a text for the reports.
const char* GetTypeName(RateType type) {
    switch (type) {
    case RateType::WentToStoreAfterGoodRate: return "Player pressed OK and want to rate application on store";
    case RateType::ExitAfterGoodRate: return "Player pressed No and canceled store opening";
    case RateType::WentToSupportAfterBadRate: return "Player pressed OK and want to leave feedback";
    case RateType::ExitAfterBadRate: return "Player pressed No and canceled feedback";
    }
    throw ArgumentException("Unknown rate type");
}

/// Returns true if the last notification is too old to be the reason why the player has opened the game. If the player
/// has tapped on the notification, it is always the reason.
bool IsTooLate(PushNotificationClientActionId actionId) {
    using enum PushNotificationClientActionId;
    const bool hasTappedNotification =
        actionId != LaunchAfterIconClick && actionId != OpenAfterIconClick && actionId != OpenAfterTrayClick;
    if (hasTappedNotification) return false;
    bool isTooLate = false;
    Guarded(Log, "Failed to read the date of the last notification", [&] {
        const auto json = Service<IPushNotificationTracker>()->GetLastNotificationDate();
        if (String::IsNullOrEmpty(json)) return;
        const auto date = JsonMain::FromJsonStr<DateTime>(json);
        isTooLate = date.IsSet() && AppModel::ServerTime().UtcNow() - date > TimeSpan::FromMinutes(30);
    });
    return isTooLate;
}

}

void AnalyticsManager::LogScreen(const String& screen) {
    if (String::IsNullOrEmpty(screen)) return;
    Guarded(Log, "Failed to send screen to Google Analytics",
            [&] { Service<GoogleAnalyticsWrapper>()->LogScreen(screen); });
}

void AnalyticsManager::LogEvent(const String& category, const String& action, const String& label, int64_t count) {
    if (String::IsNullOrEmpty(category)) return Log.Warn("Empty category name");
    if (String::IsNullOrEmpty(action)) return Log.Warn("Empty action name");
    Guarded(Log, "Failed to send event to Google Analytics",
            [&] { Service<GoogleAnalyticsWrapper>()->LogEvent(category, action, label, count); });
}

void AnalyticsManager::TrackGuideButton(GuideButtonType type) {
    Guarded(Log, "Failed to track a guide button", [&] {
        if (AppModel::IsActive()) New<TrackGuideButtonClickCmd>(type)->DisableErrorPopup()->Execute();
    });
}

void AnalyticsManager::LogRateResult(RateType type, int32_t mark, bool isGood) {
    New<TrackRateResultCmd>(type, mark, isGood)->DisableErrorPopup()->Execute();
    LogEvent(vantrel::ToString(EventCategory::Rate), GetTypeName(type), nullptr, 0);
}

void AnalyticsManager::LogViralitySharing(int32_t formType, bool buttonClicked, const String& appName,
                                          std::optional<int64_t> questId) {
    New<LogViralitySharingCmd>(formType, buttonClicked, appName, questId)->DisableErrorPopup()->Execute();
}

/// Reports where the player has tapped to return: on a notification, on the icon of the game, or in the list of running
/// applications.
void AnalyticsManager::TrackNotificationAtMoment() {
    Guarded(Log, "Failed to track notifications", [this] {
        using enum PushNotificationClientActionId;
        switch (Service<IPushNotificationTracker>()->GetOpenReason()) {
        case OpenFromTray: return TrackNotifications(OpenAfterTrayClick, /*isStart=*/false);
        case OpenFromIcon: return TrackNotifications(OpenAfterIconClick, /*isStart=*/false);
        case OpenFromNotification: return TrackNotifications(OpenAfterNotificationClick, /*isStart=*/false);
        default: return Log.Error("Unknown open reason");
        }
    });
}

/// Reports whether the player has started the game because of a notification.
void AnalyticsManager::TrackNotificationAtLaunch() {
    Guarded(Log, "Failed to track notifications at launch", [this] {
        const bool byNotification = Service<IPushNotificationTracker>()->GetOpenReason() == OpenFromNotification;
        TrackNotifications(byNotification ? PushNotificationClientActionId::LaunchAfterNotificationClick
                                          : PushNotificationClientActionId::LaunchAfterIconClick,
                           /*isStart=*/true);
    });
}

/// Reports to the server which notifications the device has shown, and how the player has then opened the game
/// (`actionId`). `isStart` is true if the player has started the game, and false if the game was already running.
void AnalyticsManager::TrackNotifications(PushNotificationClientActionId actionId, bool isStart) {
    if (_isSending || !AppModel::IsActive()) return;
    if (!isStart && Features()->NotificationTrackingDisabled) return;
    const auto tracker = Service<IPushNotificationTracker>();
    // The device keeps a record of each notification until it is reported. saveAction() stores `actionId` in the record
    // of the newest notification.
    const auto saveAction = [=] { tracker->ChangeLastActionId(static_cast<int32_t>(actionId)); };
    // If the newest notification is old, the player hasn't opened the game because of it. Then don't change its record.
    if (!IsTooLate(actionId)) saveAction();
    const auto actions = ReadNotifications();
    if (actions.IsNullOrEmpty()) return;

    // If the report succeeds, the records are deleted. If it fails, they stay for the next report. Careful: after a
    // failure, saveAction() changes the record of the newest notification even if this notification is old.
    const auto cmd = New<LogNotificationClientActionsCmd>(actions);
    cmd->IfOk([=] { tracker->RemoveNotifications(); })->IfError(saveAction)->IfOver([this] { _isSending = false; });
    _isSending = true;
    try {
        cmd->Execute();
    } catch (...) {
        _isSending = false;
        throw;
    }
}

List<Ref<PushNotificationClientAction>> AnalyticsManager::ReadNotifications() {
    const auto json = Service<IPushNotificationTracker>()->GetAllNotificationsJson();
    const auto entries = JsonMain::FromJsonStr<List<String>>(json);
    if (!entries) return nullptr;
    auto actions = List<Ref<PushNotificationClientAction>>::New();
    for (const auto& entry : entries) {
        const auto data = JsonMain::FromJsonStr<NotificationData>(entry);
        if (!data) {
            Log.Warn("Error at parsing notification data");
            continue;
        }
        auto action = New<PushNotificationClientAction>();
        action->PushNotificationTypeId = data->TypeId;
        action->LocalNotification = data->isLocal;
        action->ActionId = static_cast<PushNotificationClientActionId>(data->Action);
        action->ReceivingDate = data->ReceivingDate;
        action->GroupId = data->GroupId;
        action->CampaignId = data->CampaignId;
        action->CampaignRevisionId = data->CampaignRevisionId;
        action->CampaignRunId = data->CampaignRunId;
        action->GroupLabel = data->GroupLabel;
        action->DeeplinkTarget = data->DeeplinkTargetForm;
        action->DeeplinkSource = data->DeeplinkSource;
        actions.Add(action);
    }
    return actions;
}

/// The command that closes a quest has an EventValue(): the id of the quest. The report then contains this id as a
/// number, and the label "<quest id>" says what the number means.
static void LogEvent(const BaseGameCmd& cmd) {
    if (cmd.Category() == EventCategory::None) return;
    MainThread::DispatchOrEnqueue(
        "EventAnalytics.LogEvent",
        [category = ToString(cmd.Category()), action = ShortNameOf(typeid(cmd)), value = cmd.EventValue()] {
            AppModel::Analytics().LogEvent(category, action, value ? "<quest id>" : "", value.value_or(0));
        });
}
VANTREL_HOOK(EventAnalytics, &LogEvent)

}
