/*
 * Declares conversions that turn one set of resources into another, and the list that holds them.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
enum class ResourceTypeId : int32_t;

class ResourcesConversionJobType : public Object {
    VANTREL_OBJECT(ResourcesConversionJobType)
    int32_t Id = 0;
    Ref<const Resources> InResources;
    Ref<const Resources> OutResources;
    // Without a value, GetJobsWithTime() treats the conversion like one of 0 hours.
    std::optional<double> DurationHours;
    ResourceTypeId OutResourceTypeId{};
};

class StaticResourcesConversionData : public Object {
    VANTREL_OBJECT(StaticResourcesConversionData)
    static constexpr int32_t GoldMoneyJobTypeId = 100;
    List<Ref<const ResourcesConversionJobType>> ConversionJobTypes;

    // Unlike StaticMineData::GetMineType(), this doesn't throw for an unknown id but returns null.
    Ref<const ResourcesConversionJobType> GetType(int32_t id) const;
    /// Returns the conversions of resources that take time. All others are finished at once.
    List<Ref<const ResourcesConversionJobType>> GetJobsWithTime() const;
};

}
