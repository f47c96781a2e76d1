#include "model/market/UserBluelightData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserBluelightData, Object, "Assets.Core.Model.Gameplay.BlackMarket.UserBluelightData")

}
