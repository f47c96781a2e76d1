#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "model/economy/FutureCityIds.h"
#include "model/player/UserRef.h"

/// \file
/// What the screens of buildings and technologies are opened with.

namespace vantrel {

class SceneObject;
class SceneObjectType;

/// Without a price and a time to build, or with all.
VANTREL_ENUM(BuildingInfoMode, int32_t, Shortened = 0, Full = 1)

/// `FormType::BuildingInfoForm`
class BuildingInfoState : public Object {
public:
    UserRef<SceneObject> ObjectRef;
    /// Where a new one would be placed.
    std::optional<int32_t> SlotId;
    /// What stands there now, and would be replaced.
    UserRef<SceneObject> CurrentSotRef;
    BuildingInfoMode Mode = BuildingInfoMode::Shortened;

    BuildingInfoState() = default;
    explicit BuildingInfoState(UserRef<SceneObject> building, std::optional<int32_t> slotId = {})
        : ObjectRef(std::move(building)), SlotId(slotId), Mode(BuildingInfoMode::Full) {}
    /// A type as it is required, at that level.
    BuildingInfoState(const Ref<const SceneObjectType>& type, BuildingInfoMode mode, int32_t requiredLevel);
    /// A type as the player would buy it.
    BuildingInfoState(const Ref<const SceneObjectType>& type, std::optional<int32_t> slotId,
                      UserRef<SceneObject> currentSotRef = {});
};

/// `FormType::BuildingLevelsInfoForm`
class BuildingLevelsInfoState : public Object {
public:
    UserRef<SceneObject> SceneObjectRef;
    String TitleText;

    BuildingLevelsInfoState() = default;
    BuildingLevelsInfoState(UserRef<SceneObject> building, String title)
        : SceneObjectRef(std::move(building)), TitleText(std::move(title)) {}
};

/// `FormType::BuildingShopForm`
class BuildingShopState : public Object {
public:
    /// Which is to be filled.
    std::optional<int32_t> SlotId;
    /// The robot that stands there.
    UserRef<SceneObject> CurrentRobotRef;
    SceneLayer Layer = SceneLayer::All;
    /// Comes first.
    std::optional<int32_t> PriorityBuildingId;
    std::optional<int32_t> ScrollBuildingId;
};

/// `FormType::TechInfoForm`
class TechInfoState : public Object {
public:
    UserRef<SceneObject> SceneObjectRef;
    /// Goes back to the screen before once the technology has another level; otherwise it closes.
    bool OpenPreviousAfterResearch = false;

    TechInfoState() = default;
    TechInfoState(UserRef<SceneObject> technology, bool openPreviousAfterResearch)
        : SceneObjectRef(std::move(technology)), OpenPreviousAfterResearch(openPreviousAfterResearch) {}
    TechInfoState(int32_t typeId, bool openPreviousAfterResearch);
};

VANTREL_ENUM(ScientificCenterTab, int32_t, Info = 0, TechTree1 = 1, TechTree2 = 2, TechTree3 = 3, TechTree4 = 4)

/// `FormType::ScientificCenterForm`
class ScientificCenterState : public Object {
public:
    ScientificCenterTab TabToOpen = ScientificCenterTab::Info;
    bool ScrollTop = false;
    /// The type of a technology; 0 for none.
    int32_t ScrollToIndex = 0;

    explicit ScientificCenterState(ScientificCenterTab tab = ScientificCenterTab::Info, bool scrollTop = false)
        : TabToOpen(tab), ScrollTop(scrollTop) {}
};

VANTREL_ENUM(BattleExpTab, int32_t, BuildingInfo = 0, Upgrade = 1)

/// `FormType::BattleExpForm`
class BattleExpState : public Object {
public:
    /// One of the booster buildings.
    UserRef<SceneObject> Building;
    BattleExpTab TabToOpen = BattleExpTab::Upgrade;

    BattleExpState() = default;
    explicit BattleExpState(UserRef<SceneObject> building) : Building(std::move(building)) {}
};

VANTREL_ENUM(HospitalTab, int32_t,
    BuildingInfo = 0, Heailing = 1, Hospital = 2, MassacreLosses = 3, SubscriptionsLosses = 4)

/// `FormType::HospitalForm`
class HospitalFormState : public Object {
public:
    UserRef<SceneObject> Building;
    HospitalTab TabToOpen = HospitalTab::Heailing;

    HospitalFormState() = default;
    explicit HospitalFormState(UserRef<SceneObject> building) : Building(std::move(building)) {}
};

VANTREL_ENUM(CommandCenterTab, int32_t,
    Info = 0, TroopsInSector = 1, UnitsAtFront = 2, MovingUnits = 3, Settlements = 4, ProtectionAndResources = 5)

/// `FormType::CommandCenter`
class CommandCenterState : public Object {
public:
    CommandCenterTab TabToOpen = CommandCenterTab::Info;

    explicit CommandCenterState(CommandCenterTab tab = CommandCenterTab::Info) : TabToOpen(tab) {}
};

}
