#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Resources;
class Troops;

/// Troops that the player lost at the time `LossesDate`. The player can bring them back to life until `ExpirationDate`.
class TroopsLosses : public Object {
    VANTREL_OBJECT(TroopsLosses)
    DateTime LossesDate;
    DateTime ExpirationDate;
    Ref<Troops> Losses;
};

class TroopsKit : public Object {
    VANTREL_OBJECT(TroopsKit)
    int32_t Id = 0;
    int32_t Level = 0;
    Ref<Resources> Price;
    Ref<vantrel::Troops> Troops;
    bool Attacking = false;
};

}
