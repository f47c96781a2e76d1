#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

// The server has accepted what everybody will see of the player.

class NickChangedNotification : public BaseNotification {};

class AvatarChangedNotification : public BaseNotification {};

class CharacterChangedNotification : public BaseNotification {};

}
