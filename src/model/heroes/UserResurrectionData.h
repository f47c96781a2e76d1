/*
 * Declares an object type that adds no data of its own.
 */
#pragma once

#include "base/Object.h"

namespace vantrel {

class UserResurrectionData : public Object {
    VANTREL_OBJECT(UserResurrectionData)
};

}
