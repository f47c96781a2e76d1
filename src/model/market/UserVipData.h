#pragma once

#include "base/Object.h"

namespace vantrel {

class UserVipData : public Object {
    VANTREL_OBJECT(UserVipData)
};

}
