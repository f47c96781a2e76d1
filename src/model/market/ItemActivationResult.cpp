/*
 * Registers the result type, whose single field is named "g".
 */
#include "model/market/ItemActivationResult.h"

#include "base/Register.h"
#include "model/heroes/GeneralReports.h"

namespace vantrel {

VANTREL_TYPE(ItemActivationResult, Object,
    FIELD(GeneralStats, "g"))

}
