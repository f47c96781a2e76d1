#include "model/messages/UserChatSettings.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserChatSettings, Object, "Assets.Core.Model.Gameplay.Messages.UserChatSettings")

}
