#include "model/heroes/EffectData.h"

#include "base/Register.h"
#include "model/heroes/EffectItem.h"

namespace vantrel {

VANTREL_TYPE(EffectData, Object, "Assets.Core.Model.Gameplay.Heroes.EffectData",
    FIELD(EffectItems, "s"),
    FIELD(NextObjectId, "n"))

}
