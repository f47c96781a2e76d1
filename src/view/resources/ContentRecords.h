#pragma once

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/text/Format.h"
#include "engine/resources/BuiltIn.h"

namespace vantrel {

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

}
