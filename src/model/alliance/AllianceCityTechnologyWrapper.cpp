#include "model/alliance/AllianceCityTechnologyWrapper.h"

#include "model/alliance/LocationCityData.h"
#include "model/map/Location.h"

namespace vantrel {

List<Ref<AllianceCityTechnology>> AllianceCityTechnologyWrapperReadonly::Technologies() const {
    const auto data =
        Alliance() && _city && _city->IsAllianceCity() ? _city->GameData->AllianceCityData->TechnologyData : nullptr;
    return data && data->Technologies ? data->Technologies : List<Ref<AllianceCityTechnology>>::New();
}

bool AllianceCityTechnologyWrapperReadonly::HasActiveTechnology(int32_t typeId, int32_t level) const {
    const auto technology = Technologies().FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; });
    return technology ? technology->Level() >= level : level <= 0;
}

}
