#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

enum class AllianceHelpRequestTypeId : int32_t;

/// The player has asked the alliance for help, or has removed a request for help.
class AllianceHelpRequestNotification : public BaseNotification {
public:
    AllianceHelpRequestNotification(AllianceHelpRequestTypeId typeId, bool isCompleted)
        : TypeId(typeId), IsCompleted(isCompleted) {}

    const AllianceHelpRequestTypeId TypeId;
    const bool IsCompleted;
};

// The following notifications are about the player's requests for help. The screens show only
// `AllianceHelpRequestRespondedNotification`.

class AllianceHelpRequestRespondedNotification : public BaseNotification {};
class AllianceHelpUserRequestRespondedNotification : public BaseNotification {};
/// The maximum number of members has answered the player's request for help.
class AllianceHelpMaxRequestsRespondedNotification : public BaseNotification {};
/// All resources that the player has requested from the alliance have arrived.
class AllianceHelpMaxResourcesRequestRespondedNotification : public BaseNotification {};
class AllianceHelpUserRequestExpiredNotification : public BaseNotification {};
class AllianceHelpRequestRejectedNotification : public BaseNotification {};
/// The player's request to attack a tower was removed, because the tower has a new owner.
class AllianceHelpTowerRequestRejectedNotification : public BaseNotification {};

}
