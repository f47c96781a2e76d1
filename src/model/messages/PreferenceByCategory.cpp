/*
 * Registers PreferenceByCategory with the short keys of its serialized fields.
 */
#include "model/messages/PreferenceByCategory.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(PreferenceByCategory, Object,
    FIELD(Category, "c"),
    FIELD(Preference, "p"))

}
