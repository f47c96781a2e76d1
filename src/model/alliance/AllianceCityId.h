#pragma once

#include <cstdlib>

#include "model/alliance/AllianceNote.h"

namespace vantrel {

/// Returns the id of the alliance's city in `LocationNotes`, or null if there is no city. The server sends this id with
/// or without a minus sign, but the ids in `LocationNotes` are positive.
inline std::optional<int64_t> GetCityLocationId(const Ref<const AllianceNote>& alliance) {
    return alliance && alliance->AllianceCityId ? std::optional(std::abs(*alliance->AllianceCityId)) : std::nullopt;
}

}
