#pragma once

#include "base/Action.h"

namespace vantrel {

class Resources;

/// What every purchase passes: it tells what the player lacks and sells it, asks before much is spent, and else lets
/// the purchase go on at once. Contexts go through it by `Buy`.
class IPurchaseGate : public Interface {
public:
    virtual void Pass(const Ref<Resources>& price, Action<> buy) = 0;
};

}
