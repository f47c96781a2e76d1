#pragma once

#include "base/Object.h"

namespace vantrel {

class GiftUserData : public Object {
    VANTREL_OBJECT(GiftUserData)
};

}
