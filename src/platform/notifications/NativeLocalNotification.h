#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// A notification in the form in which it is sent to the device's plugin. The plugin shows it at the planned time.
class NativeLocalNotification : public Object {
    VANTREL_OBJECT(NativeLocalNotification)
    int32_t Id = 0;
    int32_t EnableSound = 0;
    String Title;
    String Message;
    int32_t BadgeNumber = 0;
    int64_t FinishTimeSeconds = 0;  // since the start of year 1, according to the device's clock
    int64_t DeltaSeconds = 0;       // from now
    int32_t TypeId = 0;             // a `NotificationTypeId`
    int32_t ServerId = -1;
};

}
