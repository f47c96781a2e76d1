/*
 * Registers `LocalizedText` as an `Object` with its field `Value`.
 */
#include "services/text/LocalizedText.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(LocalizedText, Object, FIELD(Value))

}
