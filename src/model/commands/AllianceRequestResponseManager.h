#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class AllianceRequestDto;
class AllianceResponseDto;

/// Keeps the client's copy of the player's alliance up to date. Each request says which revision of the alliance the
/// client has, so that the server can send newer data in the response. The class is thread-safe.
class AllianceRequestResponseManager : public Object {
public:
    /// Adds to a request which alliance it is about, and which version of the alliance's data the client has. Throws if
    /// the player's alliance isn't loaded.
    void InitRequestDto(AllianceRequestDto& dto) const;
    /// Call this with the response to a command. Stores the alliance's data if the response contains newer data.
    /// Returns false if the command must still apply its change to the client's data. Returns true if the data already
    /// contains the change, or if the player has left the alliance. `knownRevision` is the revision that the client had
    /// when it sent the request.
    bool ProcessResponseDto(int64_t allianceId, int64_t knownRevision, const Ref<AllianceResponseDto>& dto) const;
};

}
