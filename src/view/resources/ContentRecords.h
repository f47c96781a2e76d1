#pragma once

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "core/Vector3.h"
#include "base/text/Format.h"
#include "engine/resources/BuiltIn.h"

namespace vantrel {

class Material;

/// Content that belongs to no single screen: an asset "Config/TypeName" of the built-in resources. Without one it is
/// empty.
template <class T>
class ContentRecord : public EngineAsset {
public:
    static Link<T> Instance() {
        const auto record = BuiltIn::Load<T>(Format("Config/{0}", T::ThisType.Name()));
        return record ? record : Link<T>(New<T>());
    }
};

VANTREL_ENUM(ContentType, int32_t,
    Troops = 0, Technologies = 1, Languages = 2, Skills = 3, ClanBackgrounds = 4, ClanLogos = 5, ClanBackgroundMask = 6,
    Buildings = 7, Rank = 8, LocationsAvatars = 9, MineLocationsAvatars = 10, ClickersUnits = 11, OutsideBuildings = 12,
    SectorSkins = 13, Rewards = 14)

/// The icons of what players own and meet, each read when it is first shown.
///
///     ContentProvider: {Sprites: {Troops: [Icons/Troops/Scout, Icons/Troops/Tank]}}
class ContentProvider : public ContentRecord<ContentProvider> {
    VANTREL_OBJECT(ContentProvider)
    /// Their paths.
    Dictionary<ContentType, List<String>> Sprites;

    /// What isn't listed would lie beside the others of its kind. Absent when there is no such kind.
    String GetPath(ContentType contentType, const String& spriteName) const;
};

/// The panel for each type of notification.
class NotificationsMapper : public ContentRecord<NotificationsMapper> {
    VANTREL_OBJECT(NotificationsMapper)
    Dictionary<String, Link<SceneNode>> Map;

    Link<SceneNode> GetByType(const String& notificationType) const {
        return Map ? Map.GetValueOrDefault(notificationType) : nullptr;
    }
};

/// The colours that players can choose from.
class OptionsStorage : public ContentRecord<OptionsStorage> {
    VANTREL_OBJECT(OptionsStorage)
    class HslPreset : public Object {
        VANTREL_OBJECT(HslPreset)
        String Name;
        Vector3 Hsl;
    };
    /// Of images that shift their colours.
    Link<Material> HslMaterial;
    List<Ref<HslPreset>> HslPresets;

    // -1 when there is none; names are compared without case.
    int32_t GetPresetIndexByName(const String& name) const;
    int32_t GetPresetIndexByHsl(float h, float s, float l) const;
    Ref<HslPreset> GetPresetByName(const String& name) const { return PresetAt(GetPresetIndexByName(name)); }
    Ref<HslPreset> GetPresetByHsl(float h, float s, float l) const { return PresetAt(GetPresetIndexByHsl(h, s, l)); }

private:
    Ref<HslPreset> PresetAt(int32_t index) const { return index < 0 ? nullptr : HslPresets[index]; }
};

}
