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

/// Something that the player unlocks by reaching a certain player level.
struct OpenedFeature {
    OpenedFeatureKindId Kind{};
    int32_t ByUserLevel = 0;
    /// The type of the object, outpost or skill.
    int32_t TypeId = 0;
    /// The level of the object that the player can now build.
    int32_t ObjectLevel = 0;
    /// True if a popup announces the feature. Higher levels of an object aren't announced, because the player may
    /// already have them, or may only have a much lower level of the object.
    bool HasPopup = false;
    /// After a new player level, a popup lists what the player has unlocked. True if this feature is on the list. False
    /// for features that are only a part of another one.
    bool ShowInLevelUp = true;

    String Name() const;
    String Description() const;
    String Picture() const;

    /// Returns the features of all levels, starting with the lowest level.
    static List<OpenedFeature> GetAll();
    /// Returns the feature that a popup announces at this level, or null if there is none.
    static std::optional<OpenedFeature> GetForPopup(int32_t userLevel);
};

}
