#pragma once

#include "base/Object.h"

namespace vantrel {

class UserAccount : public Object {
    VANTREL_OBJECT(UserAccount)
};

}
