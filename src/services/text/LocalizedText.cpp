#include "services/text/LocalizedText.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(LocalizedText, Object, "Assets.Core.Model.Common.Localization.LocalizedText",
    FIELD(Value))

}
