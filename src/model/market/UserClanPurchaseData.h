#pragma once

#include "base/Object.h"

namespace vantrel {

class UserClanPurchaseData : public Object {
    VANTREL_OBJECT(UserClanPurchaseData)
};

}
