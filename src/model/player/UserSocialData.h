/*
 * Declares an object type that lists no fields of its own.
 */
#pragma once

#include "base/Object.h"

namespace vantrel {

class UserSocialData : public Object {
    VANTREL_OBJECT(UserSocialData)
};

}
