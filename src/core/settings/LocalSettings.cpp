/*
 * A failed write ends up in the log, because Save() must not throw.
 */
#include "core/settings/LocalSettings.h"

#include "core/Guarded.h"

namespace vantrel {

static constinit Logger Log("LocalSettings");

void LocalSettings::Save() noexcept {
    Guarded(Log, "The settings can't be stored", [] { Store().Save(); });
}

}
