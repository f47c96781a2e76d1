#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

VANTREL_ENUM(OpenedFeatureKindId, int32_t,
    SceneObject = 0, SessionChest = 1, Events = 2, DailyQuests = 3, Vip = 4, StrategyUnits = 5,
    AdditionalConstructionWorker = 6, ExternalSlots = 7, AnnexesFeature = 8, ExternalBuilding = 9,
    WisdomLevelsFeature = 10, WisdomLevel = 11, SpecialQuests = 12, FutureCity = 13)

/// Something that the player unlocks by reaching a certain player level.
struct OpenedFeature {
    OpenedFeatureKindId Kind{};
    int32_t ByUserLevel = 0;
    /// The type of the object, outpost or skill.
    int32_t TypeId = 0;
    /// The level of the object that the player can now build.
    int32_t ObjectLevel = 0;
    /// True if the feature has a popup of its own. Of a building's levels, only the first one has a popup, because the
    /// later ones don't unlock a new building.
    bool HasPopup = false;
    /// When the player reaches a new level, a popup lists the unlocked features. False if the list leaves out this
    /// feature because it contains a more general one. For example, it contains "Wisdom" instead of the first skills.
    bool ShowInLevelUp = true;

    String Name() const;
    String Description() const;
    String Picture() const;

    /// Returns the features of all levels, starting with the lowest level.
    static List<OpenedFeature> GetAll();
    /// Returns the feature of this player level that has a popup of its own, or null if there is none.
    static std::optional<OpenedFeature> GetForPopup(int32_t userLevel);
};

}
