#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// A notification that the device has received, and the player's reaction to it. The notification plugin of the device
/// keeps a log of them until the game has reported them to the server.
class NotificationData : public Object {
    VANTREL_OBJECT(NotificationData)
    String Id;
    /// True if this device has scheduled the notification, false if a server has sent it.
    bool isLocal = false;
    int32_t TypeId = 0;  // a `NotificationTypeId`
    int32_t Action = 0;  // a `PushNotificationClientActionId`
    std::optional<DateTime> ReceivingDate;
    bool IsFailed = false;
    std::optional<DateTime> Date;  // when it was sent
    std::optional<int32_t> GroupId;
    std::optional<int32_t> CampaignId;
    std::optional<int32_t> CampaignRevisionId;
    std::optional<int32_t> CampaignRunId;
    std::optional<char16_t> GroupLabel;
    /// The screen that the notification opens.
    std::optional<int32_t> DeeplinkTargetForm;
    std::optional<int32_t> DeeplinkSource;
};

}
