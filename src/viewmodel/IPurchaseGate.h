#pragma once

#include "base/Action.h"

namespace vantrel {

class Resources;

/// Checks every purchase. If the player lacks resources, offers to buy them. Asks for confirmation if the price is
/// high. Contexts use it through `Buy`.
class IPurchaseGate : public Interface {
public:
    virtual void Pass(const Ref<Resources>& price, Action<> buy) = 0;
};

}
