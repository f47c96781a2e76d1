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
    /// Adds to a request which alliance it is about, and which version of the alliance's data the client has. Throws if
    /// the player's alliance isn't loaded.
    void InitRequestDto(AllianceRequestDto& dto) const;
    /// Updates the client's copy of the alliance from the response, and returns true. Returns false if the response
    /// contains no newer data, because the command must then apply its change itself. If the player has left the
    /// alliance meanwhile, changes nothing and returns true.
    bool ProcessResponseDto(int64_t allianceId, const Ref<AllianceResponseDto>& dto) const;
};

}
