#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

VANTREL_ENUM(OpenedFeatureKindId, int32_t,
    SceneObject = 0, SessionChest = 1, Events = 2, DailyQuests = 3, Vip = 4, StrategyUnits = 5,
    AdditionalContructionWorker = 6, ExternalSlots = 7, AnnexesFeature = 8, ExternalBuilding = 9,
    WisdomLevelsFeature = 10, WisdomLevel = 11, SpecialQuests = 12, FutureCity = 13)

/// Something that the player gets with a level of his.
struct OpenedFeature {
    OpenedFeatureKindId Kind{};
    int32_t ByUserLevel = 0;
    /// Of an object, a building outside the sector or a skill.
    int32_t TypeId = 0;
    /// Of an object: the level that can be built.
    int32_t ObjectLevel = 0;
    /// The player is told of it by itself. Not of further levels of what he may have, or be far below.
    bool HasPopup = false;
    /// It stands among what a new level brings. What only belongs to another feature doesn't.
    bool ShowInLevelUp = true;

    String Name() const;
    String Description() const;
    /// The name of its picture.
    String Picture() const;

    /// Of all levels, the lowest first.
    static List<OpenedFeature> GetAll();
    /// The one that the player is told of with that level; absent for none.
    static std::optional<OpenedFeature> GetForPopup(int32_t userLevel);
};

}
