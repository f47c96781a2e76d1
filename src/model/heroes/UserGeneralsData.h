#pragma once

#include "base/Object.h"

namespace vantrel {

class UserGeneralsData : public Object {
    VANTREL_OBJECT(UserGeneralsData)
};

}
