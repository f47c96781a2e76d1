#include "model/messages/UserGlobalMessageData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserGlobalMessageData, Object, "Assets.Core.Model.Gameplay.Messages.UserGlobalMessageData")

}
