#include "model/messages/UserInvitationData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserInvitationData, Object, "Assets.Core.Model.Gameplay.Messages.UserInvitationData")

}
