#pragma once

#include <cstdint>

#include "model/messages/JournalRecord.h"

/// \file
/// Events that the server sends about the player's requests for help.

namespace vantrel {

class AllianceHelpRequest;
class Unit;
enum class UpgradableObjectKindId : int32_t;

class JuEventAllianceHelpApproveUserRequest : public JEvent {
    VANTREL_OBJECT(JuEventAllianceHelpApproveUserRequest)
    Ref<vantrel::AllianceHelpRequest> AllianceRequest;  // the request as the alliance sees it
    int64_t PersonalRequestId = 0;

    void Apply(UserEditGuard& user) override;
};

class JuEventAllianceHelpRejectUserRequest : public JEvent {
    VANTREL_OBJECT(JuEventAllianceHelpRejectUserRequest)
    int64_t PersonalRequestId = 0;
    int32_t Code = 0;  // the reason, an `ErrorCode`

    void Apply(UserEditGuard& user) override;
};

class JuEventAllianceHelpRemoveRequest : public JEvent {
    VANTREL_OBJECT(JuEventAllianceHelpRemoveRequest)
    int64_t RequestId = 0;
    bool TowerOccupied = false;

    void Apply(UserEditGuard& user) override;
};

class JuEventAllianceHelpRespondAttackTarget : public JEvent {
    VANTREL_OBJECT(JuEventAllianceHelpRespondAttackTarget)
    int64_t RequestId = 0;

    void Apply(UserEditGuard& user) override;
};

/// A member has sped up the work on an object of the player.
class JuEventAllianceHelpRespondSceneObjectTarget : public JEvent {
    VANTREL_OBJECT(JuEventAllianceHelpRespondSceneObjectTarget)
    int64_t SceneObjectId = 0;  // the type id for technologies
    vantrel::UpgradableObjectKindId UpgradableObjectKindId{};
    double BoostSeconds = 0;
    int64_t RequestId = 0;
    int64_t OriginUserId = 0;  // the member who has helped
    int32_t MaxMembersAbleToRespond = 0;

    void Apply(UserEditGuard& user) override;
};

class JuEventAllianceHelpRespondDragonAbilityTarget : public JEvent {
    VANTREL_OBJECT(JuEventAllianceHelpRespondDragonAbilityTarget)
    int32_t AbilityId = 0;
    double BoostSeconds = 0;
    int64_t RequestId = 0;
    int64_t OriginUserId = 0;
    int32_t MaxMembersAbleToRespond = 0;

    void Apply(UserEditGuard& user) override;
};

class JuEventAllianceHelpConfirmResources : public JEvent {
    VANTREL_OBJECT(JuEventAllianceHelpConfirmResources)
    int64_t RequestId = 0;
    int64_t AllianceId = 0;
    Ref<vantrel::Unit> Unit;  // the caravan that has brought the resources

    void Apply(UserEditGuard& user) override;
};

/// The server has changed the number of times that the player has helped others today.
class JuEventAllianceHelpUpdateResponsesGiven : public JEvent {
    VANTREL_OBJECT(JuEventAllianceHelpUpdateResponsesGiven)
    int32_t Change = 0;  // is added to the number of times, and can be negative

    void Apply(UserEditGuard& user) override;
};

}
