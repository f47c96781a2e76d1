#pragma once

#include "base/String.h"

namespace vantrel {

class BlackMarketItem;

class ItemTexts {
public:
    /// Returns what the item does or where it is used. Returns "" if the name says enough.
    static String GetDescription(const BlackMarketItem& item);
};

}
