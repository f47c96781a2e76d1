#include "engine/resources/TextAsset.h"

#include "base/Register.h"
#include "engine/resources/AssetKind.h"

namespace vantrel {

VANTREL_TYPE(TextAsset, EngineAsset, "Engine.TextAsset",
    FIELD(Text))

static Ref<EngineAsset> FromFile(std::string_view data) {
    const auto asset = New<TextAsset>();
    asset->Text = data;
    return asset;
}

VANTREL_ASSET_KIND(TextAsset, "txt", &FromFile)
VANTREL_ASSET_KIND(TextAsset, "json", &FromFile)
VANTREL_ASSET_KIND(TextAsset, "xml", &FromFile)
VANTREL_ASSET_KIND(TextAsset, "csv", &FromFile)

}
