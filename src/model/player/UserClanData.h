#pragma once

#include "base/Object.h"

namespace vantrel {

class UserClanData : public Object {
    VANTREL_OBJECT(UserClanData)
};

}
