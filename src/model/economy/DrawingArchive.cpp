#include "model/economy/DrawingArchive.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(DrawingArchive, Object, "Assets.Core.Model.Gameplay.Economy.DrawingArchive")

}
