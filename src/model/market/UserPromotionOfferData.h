#pragma once

#include "base/Object.h"

namespace vantrel {

class UserPromotionOfferData : public Object {
    VANTREL_OBJECT(UserPromotionOfferData)
};

}
