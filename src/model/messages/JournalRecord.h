#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class JuEventAllianceHelpApproveUserRequest;
class JuEventAllianceHelpConfirmResources;
class JuEventAllianceHelpRejectUserRequest;
class JuEventAllianceHelpRemoveRequest;
class JuEventAllianceHelpRespondAttackTarget;
class JuEventAllianceHelpRespondDragonAbilityTarget;
class JuEventAllianceHelpRespondSceneObjectTarget;
class JuEventAllianceHelpUpdateResponsesGiven;
class UserEditGuard;

/// Something that happened to the player's state on the server.
class JEvent : public Object {
    VANTREL_OBJECT(JEvent)
    DateTime Time;

    /// Makes the same change here.
    virtual void Apply(UserEditGuard& user) = 0;
};

/// Has one of the events.
class JournalRecord : public Object {
    VANTREL_OBJECT(JournalRecord)
    int64_t ClientId = 0;  // later records have higher ones
    int64_t Revision = 0;  // of the player's state that has the change; below 1: none
    Ref<JuEventAllianceHelpApproveUserRequest> ApproveUserRequest;
    Ref<JuEventAllianceHelpRejectUserRequest> RejectUserRequest;
    Ref<JuEventAllianceHelpRemoveRequest> RemoveUserRequest;
    Ref<JuEventAllianceHelpRespondAttackTarget> RespondAttackTarget;
    Ref<JuEventAllianceHelpRespondSceneObjectTarget> RespondSceneObjectTarget;
    Ref<JuEventAllianceHelpConfirmResources> ConfirmResources;
    Ref<JuEventAllianceHelpUpdateResponsesGiven> UpdateResponsesGiven;
    Ref<JuEventAllianceHelpRespondDragonAbilityTarget> RespondDragonAbilityTarget;

    /// Absent for a kind that the client doesn't know.
    Ref<JEvent> GetEvent() const;
};

}
