/*
 * Declares an object type that has no data of its own.
 */
#pragma once

#include "base/Object.h"

namespace vantrel {

class UserBillingData : public Object {
    VANTREL_OBJECT(UserBillingData)
};

}
