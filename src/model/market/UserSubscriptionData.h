#pragma once

#include "base/Object.h"

namespace vantrel {

class UserSubscriptionData : public Object {
    VANTREL_OBJECT(UserSubscriptionData)
};

}
