#include "model/messages/PreferenceByCategory.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(PreferenceByCategory, Object, "Assets.Core.Model.Gameplay.Messages.PreferenceByCategory",
    FIELD(Category, "c"),
    FIELD(Preference, "p"))

}
