#pragma once

#include <cstdlib>

#include "model/alliance/AllianceNote.h"

namespace vantrel {

/// Returns the id of the alliance's city, or null if there is no city. The server can send this id as a negative
/// number, which often marks the id of a location instead of a player. The result is always positive, so that
/// `LocationNotes` finds the city.
inline std::optional<int64_t> GetCityLocationId(const Ref<const AllianceNote>& alliance) {
    return alliance && alliance->AllianceCityId ? std::optional(std::abs(*alliance->AllianceCityId)) : std::nullopt;
}

}
