#pragma once

#include <cstdlib>

#include "model/alliance/AllianceNote.h"

namespace vantrel {

/// Returns the id of the alliance's city, or null if there is no city. Where an id can belong to a player or to a
/// location, the ids of locations are negative. The server can send the id of the city in this form too. But
/// `LocationNotes` needs the positive id, so the result is always positive.
inline std::optional<int64_t> GetCityLocationId(const Ref<const AllianceNote>& alliance) {
    return alliance && alliance->AllianceCityId ? std::optional(std::abs(*alliance->AllianceCityId)) : std::nullopt;
}

}
