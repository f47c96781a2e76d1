/*
 * Declares plain data records for kits of resources with a price and a level range, and for a
 * daily purchase limit tied to a user level.
 */
#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Resources;

class ResourcesKit : public Object {
    VANTREL_OBJECT(ResourcesKit)
    int32_t Id = 0;
    int32_t FromLevel = 0;
    int32_t ToLevel = 0;
    /* The member `Resources` below hides the class of the same name in this scope, so both types
       need the `vantrel::` qualifier. */
    Ref<const vantrel::Resources> Price;
    Ref<const vantrel::Resources> Resources;
};

class ResourcesKitLimit : public Object {
    VANTREL_OBJECT(ResourcesKitLimit)
    int32_t UpperUserLevel = 0;
    int32_t MaxKitsBoughtPerDay = 0;
};

}
