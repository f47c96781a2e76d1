#include "model/heroes/UserGemData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserGemData, Object, "Assets.Core.Model.Gameplay.Heroes.UserGemData")

}
