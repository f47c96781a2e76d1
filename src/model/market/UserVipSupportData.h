#pragma once

#include "base/Object.h"

namespace vantrel {

class UserVipSupportData : public Object {
    VANTREL_OBJECT(UserVipSupportData)
};

}
