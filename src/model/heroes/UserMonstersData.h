#pragma once

#include "base/Object.h"

namespace vantrel {

class UserMonstersData : public Object {
    VANTREL_OBJECT(UserMonstersData)
};

}
