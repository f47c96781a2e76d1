#pragma once

#include <cstdlib>

#include "model/alliance/AllianceNote.h"

namespace vantrel {

/// The place of an alliance's city, by which `LocationNotes` knows it; absent for none. What the server sends may have
/// either sign.
inline std::optional<int64_t> GetCityLocationId(const Ref<const AllianceNote>& alliance) {
    return alliance && alliance->AllianceCityId ? std::optional(std::abs(*alliance->AllianceCityId)) : std::nullopt;
}

}
