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

/// A change that another player has made to the player's state on the server.
class JEvent : public Object {
    VANTREL_OBJECT(JEvent)
    DateTime Time;

    /// Makes the change in the client's copy of the state.
    virtual void Apply(UserEditGuard& user) = 0;
};

/// A record of a change in the journal. Exactly one of its events is set.
class JournalRecord : public Object {
    VANTREL_OBJECT(JournalRecord)
    int64_t ClientId = 0;  // rises with each record
    int64_t Revision = 0;  // newer revisions of the player's state contain the change; unknown if below 1
    Ref<JuEventAllianceHelpApproveUserRequest> ApproveUserRequest;
    Ref<JuEventAllianceHelpRejectUserRequest> RejectUserRequest;
    Ref<JuEventAllianceHelpRemoveRequest> RemoveUserRequest;
    Ref<JuEventAllianceHelpRespondAttackTarget> RespondAttackTarget;
    Ref<JuEventAllianceHelpRespondSceneObjectTarget> RespondSceneObjectTarget;
    Ref<JuEventAllianceHelpConfirmResources> ConfirmResources;
    Ref<JuEventAllianceHelpUpdateResponsesGiven> UpdateResponsesGiven;
    Ref<JuEventAllianceHelpRespondDragonAbilityTarget> RespondDragonAbilityTarget;

    /// Returns the event that is set, or null if the client doesn't know this kind of event.
    Ref<JEvent> GetEvent() const;
};

}
