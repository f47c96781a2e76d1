/*
 * Destroy() sets a flag first, so repeated calls don't run Free() again.
 */
#include "engine/Asset.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(Asset, Object, "Engine.Asset",
    FIELD(_name, "Name"))

void Asset::Destroy() {
    if (!Counts().isGone.exchange(true)) Free();
}

}
