#include "model/map/LocationWrapper.h"

#include "model/map/Location.h"

namespace vantrel {

List<Ref<Location>> LocationWrapperReadOnly::GetByIds(const List<int64_t>& ids) const {
    auto locations = List<Ref<Location>>::New();
    if (!ids) return locations;
    for (const int64_t id : ids)
        if (auto location = CachedLocations.FirstOrDefault([&](const auto& each) { return each->Id == id; }))
            locations.Add(std::move(location));
    return locations;
}

}
