/*
 * Turns text files into assets through one shared function, which stores the content unparsed,
 * even for JSON, XML and CSV.
 */
#include "engine/resources/TextAsset.h"

#include "base/Register.h"
#include "engine/resources/AssetKind.h"

namespace vantrel {

VANTREL_TYPE(TextAsset, EngineAsset, FIELD(Text))

static Ref<EngineAsset> FromFile(const AssetFile& file) {
    const auto asset = New<TextAsset>();
    asset->Text = file.Read();
    return asset;
}

// Each extension needs its own line, written without the dot.
VANTREL_ASSET_KIND(TextAsset, "txt", &FromFile)
VANTREL_ASSET_KIND(TextAsset, "json", &FromFile)
VANTREL_ASSET_KIND(TextAsset, "xml", &FromFile)
VANTREL_ASSET_KIND(TextAsset, "csv", &FromFile)

}
