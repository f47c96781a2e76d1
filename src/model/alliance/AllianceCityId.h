#pragma once

#include <cstdlib>

#include "model/alliance/AllianceNote.h"

namespace vantrel {

/// Returns the id of the alliance's city in `LocationNotes`, or null if there is no city. `LocationNotes` uses positive
/// ids, but the server can send the id of a city as a negative number.
inline std::optional<int64_t> GetCityLocationId(const Ref<const AllianceNote>& alliance) {
    return alliance && alliance->AllianceCityId ? std::optional(std::abs(*alliance->AllianceCityId)) : std::nullopt;
}

}
