#pragma once

#include "base/Dictionary.h"
#include "core/Vector3.h"
#include "view/resources/ContentRecords.h"

namespace vantrel {

class Material;

/// Contains the template of the panel for each type of notification.
class NotificationsMapper : public ContentRecord<NotificationsMapper> {
    VANTREL_OBJECT(NotificationsMapper)
    Dictionary<String, Link<SceneNode>> Map;

    Link<SceneNode> GetByType(const String& notificationType) const {
        return Map ? Map.GetValueOrDefault(notificationType) : nullptr;
    }
};

/// The colours for the options screen. Each has a name and can be given to an `ImageWithHSL`.
class OptionsStorage : public ContentRecord<OptionsStorage> {
    VANTREL_OBJECT(OptionsStorage)
    class HslPreset : public Object {
        VANTREL_OBJECT(HslPreset)
        String Name;
        Vector3 Hsl;  // hue, saturation and lightness, from 0 to 1
    };
    /// The material of images whose colours can be changed.
    Link<Material> HslMaterial;
    List<Ref<HslPreset>> HslPresets;

    // The index -1 means that there is no such preset. Names are compared ignoring case.
    int32_t GetPresetIndexByName(const String& name) const;
    int32_t GetPresetIndexByHsl(float h, float s, float l) const;
    Ref<HslPreset> GetPresetByName(const String& name) const { return PresetAt(GetPresetIndexByName(name)); }
    Ref<HslPreset> GetPresetByHsl(float h, float s, float l) const { return PresetAt(GetPresetIndexByHsl(h, s, l)); }

private:
    Ref<HslPreset> PresetAt(int32_t index) const { return index < 0 ? nullptr : HslPresets[index]; }
};

}
