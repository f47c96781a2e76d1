#pragma once

#include "base/Object.h"

namespace vantrel {

class UserUIData : public Object {
    VANTREL_OBJECT(UserUIData)
};

}
