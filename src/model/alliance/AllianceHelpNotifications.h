#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

enum class AllianceHelpRequestTypeId : int32_t;

/// The player asked for help, or needs no more.
class AllianceHelpRequestNotification : public BaseNotification {
public:
    AllianceHelpRequestNotification(AllianceHelpRequestTypeId typeId, bool isCompleted)
        : TypeId(typeId), IsCompleted(isCompleted) {}

    const AllianceHelpRequestTypeId TypeId;
    const bool IsCompleted;
};

// What became of the player's requests for the alliance's help.

class AllianceHelpRequestRespondedNotification : public BaseNotification {};
class AllianceHelpUserRequestRespondedNotification : public BaseNotification {};
/// Nobody else can answer it.
class AllianceHelpMaxRequestsRespondedNotification : public BaseNotification {};
/// All resources that were asked for are there.
class AllianceHelpMaxResourcesRequestRespondedNotification : public BaseNotification {};
class AllianceHelpUserRequestExpiredNotification : public BaseNotification {};
class AllianceHelpRequestRejectedNotification : public BaseNotification {};
/// The tower that was to be attacked has another owner now.
class AllianceHelpTowerRequestRejectedNotification : public BaseNotification {};

}
