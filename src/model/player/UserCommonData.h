#pragma once

#include "base/Object.h"

namespace vantrel {

class UserCommonData : public Object {
    VANTREL_OBJECT(UserCommonData)
};

}
