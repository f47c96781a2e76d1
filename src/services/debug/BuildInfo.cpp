/*
 * Registers the build's information and logs it once it is loaded.
 */
#include "services/debug/BuildInfo.h"

#include "base/Register.h"
#include "core/LogManager.h"

namespace vantrel {

static constinit Logger Log("BuildInfo");

VANTREL_TYPE(BuildInfo, Object,
    FIELD(TextureCompression),
    FIELD(Tag))

void BuildInfo::OnLoaded() {
    if (TextureCompression.IsNull() && Tag.IsNull()) return Log.Warn("BuildInfo initialized. No data found");
    // Needed when just one of the two values is missing: the log then shows 'null' for it, which
    // differs from an empty text.
    const auto shown = [](const String& text) { return text.IsNull() ? String("null") : text; };
    Log.InfoFormat("BuildInfo initialized. Compression type: '{0}', BuildTag: '{1}'", shown(TextureCompression),
                   shown(Tag));
}

}
