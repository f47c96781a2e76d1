#include "extras/resources/ContentRecords.h"

#include "base/Register.h"
#include "engine/graphics/Material.h"

namespace vantrel {

VANTREL_TYPE(NotificationsMapper, EngineAsset, FIELD(Map))
VANTREL_TYPE(OptionsStorage::HslPreset, Object, FIELD(Name), FIELD(Hsl))
VANTREL_TYPE(OptionsStorage, EngineAsset, FIELD(HslMaterial), FIELD(HslPresets))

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
