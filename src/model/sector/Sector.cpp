#include "model/sector/Sector.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(Sector, Object, "Assets.Core.Model.Gameplay.Sector.Sector")

}
