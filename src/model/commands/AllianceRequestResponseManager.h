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
    /// Call this with the response to a command. Returns true if the client's data about the alliance now contains the
    /// command's change, because the server has sent the changed alliance. Returns false if the command must apply its
    /// change to this data itself. If the player has left the alliance meanwhile, changes nothing and returns true.
    bool ProcessResponseDto(int64_t allianceId, const Ref<AllianceResponseDto>& dto) const;
};

}
