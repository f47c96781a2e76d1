#pragma once

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "core/Vector3.h"
#include "base/text/Format.h"
#include "engine/resources/BuiltIn.h"

namespace vantrel {

class Material;

/// The base class of configuration files with content that several screens use, for example icons. `Instance` loads the
/// file, whose path is "Config/" plus the name of the class, for example "Config/ContentProvider". If this file doesn't
/// exist, `Instance` returns an empty object.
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
    SectorSkins = 13, Rewards = 14, TroopCards = 15)

/// The icons of troops, buildings, rewards and other types. Each icon is loaded when it is first shown.
///
///     ContentProvider: {Sprites: {Troops: [Icons/Troops/Scout, Icons/Troops/Tank]}}
class ContentProvider : public ContentRecord<ContentProvider> {
    VANTREL_OBJECT(ContentProvider)
    /// The paths of the icons for each type of content.
    Dictionary<ContentType, List<String>> Sprites;

    /// Returns the path of an icon. If the icon isn't listed, returns a path in the folder of the first icon of this
    /// type. For example, if "Icons/Troops/Scout" is listed, "Tank" gets the path "Icons/Troops/Tank". Returns null if
    /// the type has no icons.
    String GetPath(ContentType contentType, const String& spriteName) const;
};

// The game doesn't use the classes below.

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
