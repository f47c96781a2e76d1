#include "model/heroes/EffectData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(EffectData, Object, "Assets.Core.Model.Gameplay.Heroes.EffectData")

}
