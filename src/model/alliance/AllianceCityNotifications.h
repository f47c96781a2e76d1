/*
 * Defines a notification type that adds no members to its base.
 */
#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

class AllianceCityTeleportedNotification : public BaseNotification {};

}
