#pragma once

#include <cstdint>

#include "base/Ref.h"

/// \file
/// Who takes what from the envelope `ResponseDto`, and what else follows an answer. Each comes in by a line in the
/// source file of its owner, outside of functions:
///
///     VANTREL_RESPONSE_STEP(Quests, [](UserEditGuard& user, const Ref<ResponseDto>& dto) {
///         if (dto->Quests) user.Quests().Update(dto->Quests);
///     })

namespace vantrel {

class ResponseDto;
class UserEditGuard;

/// In their order.
enum class ResponseStepId : uint8_t {
    // Every answer.
    UserNotes,
    Quests,
    AllianceTactics,
    Messages,
    ServiceMessages,
    // One that replaces the whole state: before that,
    AllianceRank,
    // right after it,
    OwnNote,
    Journal,
    // and when the new state has been normalized.
    KnownNotes,
    CooperativeAttack,
    // Every answer, once its command has done with it. The envelope may be absent.
    SideNotifications,
};

struct ResponseStep {
    ResponseStepId Id;
    void (*Run)(UserEditGuard& user, const Ref<ResponseDto>& dto);
};

}

/// The linker gathers these pointers from all sources.
#define VANTREL_RESPONSE_STEP(Name, ...)                                                                          \
    static constexpr ::vantrel::ResponseStep responseStep##Name = {::vantrel::ResponseStepId::Name, __VA_ARGS__}; \
    [[gnu::section("vantrel_response_steps"),                                                                     \
      gnu::used]] static const ::vantrel::ResponseStep* const responseStepEntry##Name = &responseStep##Name;
