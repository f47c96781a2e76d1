#pragma once

#include "base/Object.h"

namespace vantrel {

class UserBluelightData : public Object {
    VANTREL_OBJECT(UserBluelightData)
};

}
