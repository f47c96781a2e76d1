#include "model/map/MapPos.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(MapPos, Object, "Assets.Core.Model.Gameplay.Maps.MapPos")

}
