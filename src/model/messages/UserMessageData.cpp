#include "model/messages/UserMessageData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserMessageData, Object, "Assets.Core.Model.Gameplay.Messages.UserMessageData")

}
