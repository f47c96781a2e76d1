#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
class UserEditGuard;
enum class ResourceTypeId : int32_t;

/// A conversion of resources into others, which takes some hours.
class ResourcesConversionJob : public Object {
    VANTREL_OBJECT(ResourcesConversionJob)
    int64_t Id = 0;
    int32_t TypeId = 0;
    std::optional<DateTime> ConversionStartTime;
    std::optional<DateTime> ConversionFinishTime;
    Ref<Resources> InResources;  // taken at the start
    Ref<Resources> OutResources;  // received at the end
    std::optional<ResourceTypeId> OutResourceTypeId;
};

class UserResourcesConversionData : public Object {
    VANTREL_OBJECT(UserResourcesConversionData)
    int64_t NextJobId = 0;
    double CurrentAcceleration = 0;  // in percent; included in the finish times of the jobs
    List<Ref<ResourcesConversionJob>> CurrentJobs;

    void Update(UserEditGuard& user, const Ref<UserResourcesConversionData>& other);
};

}
