/*
 * Maps each field of `Hit` to a one-letter key.
 */
#include "model/heroes/Hit.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(Hit, Object,
    FIELD(Used, "u"),
    FIELD(Damage, "d"),
    FIELD(Points, "p"))

}
