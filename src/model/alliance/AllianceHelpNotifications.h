#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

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
