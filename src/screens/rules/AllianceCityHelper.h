#pragma once

#include <cstdint>

#include "base/Ref.h"

namespace vantrel {

class LocationNote;
class UserReadGuard;

/// What screens say of alliances' cities.
class AllianceCityHelper {
public:
    /// Which picture shows the city: by its level, or that of its skin.
    static int32_t GetCityStateIndex(const UserReadGuard& user, const Ref<const LocationNote>& city);
};

}
