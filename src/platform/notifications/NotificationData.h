#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// One entry of the device's log of notifications, as its plugin writes it.
class NotificationData : public Object {
    VANTREL_OBJECT(NotificationData)
    String Id;
    /// A reminder of this device rather than a push.
    bool isLocal = false;
    int32_t TypeId = 0;  // a `NotificationTypeId`
    int32_t Action = 0;  // a `PushNotificationClientActionId`
    std::optional<DateTime> ReceivingDate;
    bool IsFailed = false;
    std::optional<DateTime> Date;  // of its sending
    std::optional<int32_t> GroupId;
    std::optional<int32_t> CampaignId;
    std::optional<int32_t> CampaignRevisionId;
    std::optional<int32_t> CampaignRunId;
    std::optional<char16_t> GroupLabel;
    /// The screen that it opens.
    std::optional<int32_t> DeeplinkTargetForm;
    std::optional<int32_t> DeeplinkSource;
};

}
