#pragma once

#include "base/String.h"

namespace vantrel {

class BlackMarketItem;

class ItemTexts {
public:
    /// What an item does, or where it is used; "" when only its name tells.
    static String GetDescription(const BlackMarketItem& item);
};

}
