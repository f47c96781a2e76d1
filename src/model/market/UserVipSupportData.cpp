#include "model/market/UserVipSupportData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserVipSupportData, Object, "Assets.Core.Model.Gameplay.BlackMarket.UserVipSupportData")

}
