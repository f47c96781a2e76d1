#pragma once

#include "base/Object.h"

namespace vantrel {

class UserResourcesConversionData : public Object {
    VANTREL_OBJECT(UserResourcesConversionData)
};

}
