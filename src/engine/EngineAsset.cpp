/*
 * Marks an asset as gone and frees its content once.
 */
#include "engine/EngineAsset.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(EngineAsset, Object,
    FIELD(_name, "Name"))

void EngineAsset::Destroy() {
    if (!Counts().isGone.exchange(true)) Free();
}

}
