#pragma once

#include <cstdlib>

#include "model/alliance/AllianceNote.h"

namespace vantrel {

/// Returns the id of the alliance's city in `LocationNotes`, or null if there is no city. The server can send the id of
/// a location as a negative number, so that it differs from the ids of players. `LocationNotes` uses positive ids.
inline std::optional<int64_t> GetCityLocationId(const Ref<const AllianceNote>& alliance) {
    return alliance && alliance->AllianceCityId ? std::optional(std::abs(*alliance->AllianceCityId)) : std::nullopt;
}

}
