/*
 * An Object subclass that adds no data fields of its own.
 */
#pragma once

#include "base/Object.h"

namespace vantrel {

class UserTroopsData : public Object {
    VANTREL_OBJECT(UserTroopsData)
};

}
