/*
 * Registers the type and its field `Values`, which `TemplateReader` fills by name.
 */
#include "engine/resources/NamedValues.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(NamedValues, EngineAsset, FIELD(Values))

}
