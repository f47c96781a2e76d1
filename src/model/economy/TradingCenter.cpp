#include "model/economy/TradingCenter.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TradingCenter, Object, "Assets.Core.Model.Gameplay.Economy.TradingCenter")

}
