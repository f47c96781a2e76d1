#include "model/market/UserVipData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserVipData, Object, "Assets.Core.Model.Gameplay.BlackMarket.UserVipData")

}
