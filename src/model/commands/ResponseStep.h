#pragma once

#include <cstdint>

#include "base/Ref.h"
#include "base/Registry.h"

/// \file
/// Calls functions of the features when a response arrives. Each feature registers its function with a line in its
/// source file, outside of functions:
///
///     VANTREL_RESPONSE_STEP(Quests, [](UserEditGuard& user, const Ref<ResponseDto>& dto) {
///         if (dto->Quests) user.Quests().Update(dto->Quests);
///     })

namespace vantrel {

class ResponseDto;
class UserEditGuard;

/// The steps that process a response, in the order in which they run.
enum class ResponseStepId : uint8_t {
    // The following steps run for each response.
    UserNotes,
    Quests,
    AllianceTactics,
    Messages,
    ServiceMessages,
    // The following step runs before the complete state is replaced. It stores the player's rank in the alliance.
    // `CooperativeAttack` later compares it with the new rank, because some ranks can't see joint attacks.
    AllianceRank,
    // The following steps run right after the complete state was replaced.
    OwnNote,
    Journal,
    // The following steps run after the client has finished all constructions, marches and other work whose time is
    // over in the new state.
    KnownNotes,
    CooperativeAttack,
    // The following step shows notifications that were held back until the whole response was applied. It runs for each
    // response, at the end. `dto` may be null.
    SideNotifications,
};

struct ResponseStep {
    ResponseStepId Id;
    void (*Run)(UserEditGuard& user, const Ref<ResponseDto>& dto);
};

}

/// Registers a function for a step that processes a response.
#define VANTREL_RESPONSE_STEP(Name, ...)                                                                          \
    static constexpr ::vantrel::ResponseStep responseStep##Name = {::vantrel::ResponseStepId::Name, __VA_ARGS__}; \
    VANTREL_REGISTER(responseStep##Name)
