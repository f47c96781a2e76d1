#include "model/messages/KnownUsersData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(KnownUsersData, Object, "Assets.Core.Model.Gameplay.Messages.KnownUsersData")

}
