/*
 * Result object with a single reference, so a forward declaration is enough.
 */
#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class GeneralStats;

class ItemActivationResult : public Object {
    VANTREL_OBJECT(ItemActivationResult)
    Ref<vantrel::GeneralStats> GeneralStats;
};

}
