#include "view/resources/ContentRecords.h"

#include "base/Register.h"
#include "engine/graphics/Material.h"

namespace vantrel {

VANTREL_TYPE(ContentProvider, EngineAsset, "Assets.Core.Views.Content.ContentProvider", FIELD(Sprites))
VANTREL_TYPE(NotificationsMapper, EngineAsset, "Assets.Core.Views.Content.NotificationsMapper", FIELD(Map))
VANTREL_TYPE(OptionsStorage::HslPreset, Object, "Assets.Core.Views.Content.OptionsStorage.HslPreset",
    FIELD(Name), FIELD(Hsl))
VANTREL_TYPE(OptionsStorage, EngineAsset, "Assets.Core.Views.Content.OptionsStorage",
    FIELD(HslMaterial), FIELD(HslPresets))

String ContentProvider::GetPath(ContentType contentType, const String& spriteName) const {
    const auto* paths = Sprites ? Sprites.Find(contentType) : nullptr;
    if (!paths || paths->IsNullOrEmpty()) return nullptr;
    const auto found = paths->FirstOrDefault([&](const String& path) {
        const auto text = path.View();
        return text.substr(text.rfind('/') + 1) == spriteName.View();
    });
    if (!found.IsNull()) return found;
    // The icon isn't listed. Assume that it is in the same folder as the first icon of this type.
    const auto& first = paths->First();
    return first.Substring(0, first.LastIndexOf("/") + 1) + spriteName;
}

int32_t OptionsStorage::GetPresetIndexByName(const String& name) const {
    if (!HslPresets) return -1;
    return HslPresets.FindIndex(
        [&](const Ref<HslPreset>& preset) { return String::EqualsIgnoreCase(preset->Name, name); });
}

int32_t OptionsStorage::GetPresetIndexByHsl(float h, float s, float l) const {
    if (!HslPresets) return -1;
    return HslPresets.FindIndex(
        [&](const Ref<HslPreset>& preset) { return (preset->Hsl - Vector3(h, s, l)).Length() < 1e-5f; });
}

}
