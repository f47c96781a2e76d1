#pragma once

#include "base/Object.h"

namespace vantrel {

class ExternalSlotsData : public Object {
    VANTREL_OBJECT(ExternalSlotsData)
};

}
