/*
 * Registers the resource conversions and selects them by id or by duration.
 */
#include "model/config/StaticResourcesConversionData.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(ResourcesConversionJobType, Object,
    FIELD(Id, "i"),
    FIELD(InResources, "c"),
    FIELD(OutResources, "o"),
    FIELD(DurationHours, "d"),
    FIELD(OutResourceTypeId, "t"))

VANTREL_TYPE(StaticResourcesConversionData, Object,
    FIELD(ConversionJobTypes, "t"))

Ref<const ResourcesConversionJobType> StaticResourcesConversionData::GetType(int32_t id) const {
    // The first match wins, and an unknown id gives null.
    return ConversionJobTypes.FirstOrDefault([id](const auto& type) { return type->Id == id; });
}

List<Ref<const ResourcesConversionJobType>> StaticResourcesConversionData::GetJobsWithTime() const {
    // A missing duration counts as 0. So 0.5 hours is included, while 0 or no value is left out.
    return ConversionJobTypes.Where([](const auto& type) { return type->DurationHours.value_or(0) > 0; });
}

}
