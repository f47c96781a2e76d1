#pragma once

#include "base/Object.h"

namespace vantrel {

class EngineNotificationData : public Object {
    VANTREL_OBJECT(EngineNotificationData)
};

}
