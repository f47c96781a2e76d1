#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "services/game/GameCmd.h"

namespace vantrel {

enum class NotificationState : int32_t;

// Commands that send statistics to the game server. They don't influence the game.

/// What the player has done after a notification. "Launch" means that the player has started the game. "Open" means
/// that the game was already running in the background. "Tray" is the device's list of running applications.
VANTREL_ENUM(PushNotificationClientActionId, int32_t,
    NotEffective = 0,
    LaunchAfterNotificationClick = 1,
    OpenAfterNotificationClick = 2,
    InGame = 3,
    LaunchAfterIconClick = 4,
    OpenAfterIconClick = 5,
    OpenAfterTrayClick = 6)

class PushNotificationClientAction : public Object {
    VANTREL_OBJECT(PushNotificationClientAction)
    int32_t PushNotificationTypeId = 0;
    /// True for a notification that the device itself has planned, and false for a push message.
    bool LocalNotification = false;
    PushNotificationClientActionId ActionId = {};
    std::optional<DateTime> ReceivingDate;
    std::optional<int32_t> GroupId;
    std::optional<int32_t> CampaignId;
    std::optional<int32_t> CampaignRevisionId;
    std::optional<int32_t> CampaignRunId;
    std::optional<char16_t> GroupLabel;
    std::optional<int32_t> DeeplinkTarget;
    std::optional<int32_t> DeeplinkSource;
};

class LogNotificationClientActionsInput : public Object {
    VANTREL_OBJECT(LogNotificationClientActionsInput)
    List<Ref<PushNotificationClientAction>> Actions;
    Dictionary<int32_t, NotificationState> Settings;
};
/// Sends the player's reactions to notifications. The dates are converted from the device's time to the server's time.
/// Errors are only logged.
class LogNotificationClientActionsCmd
    : public GameCmd<LogNotificationClientActionsCmd, LogNotificationClientActionsInput, Void> {
public:
    explicit LogNotificationClientActionsCmd(const List<Ref<PushNotificationClientAction>>& actions);

protected:
    void OnError(const Ref<FaultDto>& faultDto) override;
};

VANTREL_ENUM(PlatformId, int32_t, Unknown = 0, Web = 1, iOS = 2, Android = 3, Standalone = 5, WebGL = 6)

class LogViralitySharingInput : public Object {
    VANTREL_OBJECT(LogViralitySharingInput)
    vantrel::PlatformId PlatformId = {};
    int32_t FormType = 0;
    std::optional<int64_t> QuestId;
    int32_t ShareAction = 0;  // 0 if the button was tapped, 1 if the link was shared
    String ApplicationName;
};
/// Reports that the player has shared a link to the game. If `buttonClicked` is true, the player has only tapped the
/// button for it.
class LogViralitySharingCmd : public GameCmd<LogViralitySharingCmd, LogViralitySharingInput, Void> {
public:
    LogViralitySharingCmd(int32_t formType, bool buttonClicked, const String& appName, std::optional<int64_t> questId);
};

class TrackUserSkippedTutorialCmd : public GameCmd<TrackUserSkippedTutorialCmd, Void, Void> {
public:
    TrackUserSkippedTutorialCmd() : GameCmd("MarkUserSkippedTutorial") {}
};

/// The buttons on the help screen.
VANTREL_ENUM(GuideButtonType, int32_t,
    Facebook = 0, Twitter = 1, Instagram = 2, GameGuide = 3, Support = 4, Forum = 5, ProcessPayments = 6)

class TrackGuideButtonClickCmd : public GameCmd<TrackGuideButtonClickCmd, GuideButtonType, Void> {
public:
    explicit TrackGuideButtonClickCmd(GuideButtonType type) : GameCmd("TrackGuideButtonClick", type) {}
};

/// The player's answer to the question whether they like the game.
VANTREL_ENUM(RateType, int32_t,
    WentToStoreAfterGoodRate = 1, ExitAfterGoodRate = 2, WentToSupportAfterBadRate = 3, ExitAfterBadRate = 4)

class TrackRateResultInput : public Object {
    VANTREL_OBJECT(TrackRateResultInput)
    int64_t UserId = 0;
    bool IsGood = false;
    RateType Action = {};
    int32_t Mark = 0;  // number of stars
};
class TrackRateResultCmd : public GameCmd<TrackRateResultCmd, TrackRateResultInput, Void> {
public:
    TrackRateResultCmd(RateType type, int32_t mark, bool isGood);
};

}
