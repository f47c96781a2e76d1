#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class AllianceRequestDto;
class AllianceResponseDto;

/// Keeps the state of the player's alliance in step with the server's: fills the envelope of each request about it and
/// applies that of each answer. From any thread.
class AllianceRequestResponseManager : public Object {
public:
    /// Throws when the player's alliance isn't loaded.
    void InitRequestDto(AllianceRequestDto& dto) const;
    /// False when the answer brought no new state: the command must then make its change itself. True also when the
    /// player has left that alliance, so that there is nothing to change any more.
    bool ProcessResponseDto(int64_t allianceId, const Ref<AllianceResponseDto>& dto) const;
};

}
