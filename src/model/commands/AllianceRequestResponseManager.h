#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class AllianceRequestDto;
class AllianceResponseDto;

/// Keeps the client's copy of the player's alliance up to date. Adds the common data to each request about the
/// alliance, and applies the data of each response. The class is thread-safe.
class AllianceRequestResponseManager : public Object {
public:
    /// Throws if the player's alliance isn't loaded.
    void InitRequestDto(AllianceRequestDto& dto) const;
    /// Returns false if the response doesn't contain the complete alliance. Then the command must apply its change
    /// itself. Returns true if the player has left the alliance meanwhile, because there is nothing left to change.
    bool ProcessResponseDto(int64_t allianceId, const Ref<AllianceResponseDto>& dto) const;
};

}
