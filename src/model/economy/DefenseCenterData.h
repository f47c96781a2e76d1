#pragma once

#include "base/Object.h"

namespace vantrel {

class DefenseCenterData : public Object {
    VANTREL_OBJECT(DefenseCenterData)
};

}
