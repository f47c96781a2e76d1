#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

// The server has accepted a change of the player's public profile.

class NickChangedNotification : public BaseNotification {};

class AvatarChangedNotification : public BaseNotification {};

class CharacterChangedNotification : public BaseNotification {};

}
