#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "model/economy/FutureCityIds.h"
#include "model/player/UserRef.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening the screens of buildings and technologies.

namespace vantrel {

class SceneObject;
class SceneObjectType;

/// Selects how much the screen of a building shows. `Shortened` hides the price and the construction time.
VANTREL_ENUM(BuildingInfoMode, int32_t, Shortened = 0, Full = 1)

/// Opens the screen of a building.
class BuildingInfoState : public StateFor<FormType::BuildingInfoForm> {
public:
    UserRef<SceneObject> ObjectRef;
    /// The slot for a new building, or null if no slot was chosen.
    std::optional<int32_t> SlotId;
    /// The robot (a defensive building) that the player replaces with a new one. Null if the new building replaces
    /// nothing.
    UserRef<SceneObject> CurrentSotRef;
    BuildingInfoMode Mode = BuildingInfoMode::Shortened;

    BuildingInfoState() = default;
    explicit BuildingInfoState(UserRef<SceneObject> building, std::optional<int32_t> slotId = {})
        : ObjectRef(std::move(building)), SlotId(slotId), Mode(BuildingInfoMode::Full) {}
    /// Shows a building at `requiredLevel`. Use this for a building that the player needs for something else, such as a
    /// technology.
    BuildingInfoState(const Ref<const SceneObjectType>& type, BuildingInfoMode mode, int32_t requiredLevel);
    /// Shows a building that the player can build on the slot `slotId`.
    BuildingInfoState(const Ref<const SceneObjectType>& type, std::optional<int32_t> slotId,
                      UserRef<SceneObject> currentSotRef = {});
};

/// Opens the screen that lists the bonuses of all levels of a building.
class BuildingLevelsInfoState : public StateFor<FormType::BuildingLevelsInfoForm> {
public:
    UserRef<SceneObject> SceneObjectRef;
    String TitleText;

    BuildingLevelsInfoState() = default;
    BuildingLevelsInfoState(UserRef<SceneObject> building, String title)
        : SceneObjectRef(std::move(building)), TitleText(std::move(title)) {}
};

/// Opens the screen where the player chooses a new building for a slot.
class BuildingShopState : public StateFor<FormType::BuildingShopForm> {
public:
    /// The slot for the new building, or null if no slot was chosen.
    std::optional<int32_t> SlotId;
    /// The robot (a defensive building) that the player replaces with a new one. Null if the new building replaces
    /// nothing.
    UserRef<SceneObject> CurrentRobotRef;
    SceneLayer Layer = SceneLayer::All;
    /// The building type that comes first in the list, or null for the normal order.
    std::optional<int32_t> PriorityBuildingId;
    std::optional<int32_t> ScrollBuildingId;
};

/// Opens the screen of a technology.
class TechInfoState : public StateFor<FormType::TechInfoForm> {
public:
    UserRef<SceneObject> SceneObjectRef;
    /// If true, the previous screen opens again when the technology has reached a new level. If false, all screens
    /// close.
    bool OpenPreviousAfterResearch = false;

    TechInfoState() = default;
    TechInfoState(UserRef<SceneObject> technology, bool openPreviousAfterResearch)
        : SceneObjectRef(std::move(technology)), OpenPreviousAfterResearch(openPreviousAfterResearch) {}
    TechInfoState(int32_t typeId, bool openPreviousAfterResearch);
};

VANTREL_ENUM(ScientificCenterTab, int32_t, Info = 0, TechTree1 = 1, TechTree2 = 2, TechTree3 = 3, TechTree4 = 4)

/// Opens the screen of the research centre.
class ScientificCenterState : public StateFor<FormType::ScientificCenterForm> {
public:
    ScientificCenterTab TabToOpen = ScientificCenterTab::Info;
    bool ScrollTop = false;
    /// The type of the technology to which the list scrolls. 0 means that the list doesn't scroll.
    int32_t WantedTechnologyId = 0;

    explicit ScientificCenterState(ScientificCenterTab tab = ScientificCenterTab::Info, bool scrollTop = false)
        : TabToOpen(tab), ScrollTop(scrollTop) {}
};

VANTREL_ENUM(BattleExpTab, int32_t, BuildingInfo = 0, Upgrade = 1)

/// Opens the screen of a building that raises the ranks of troops.
class BattleExpState : public StateFor<FormType::BattleExpForm> {
public:
    UserRef<SceneObject> Building;
    BattleExpTab TabToOpen = BattleExpTab::Upgrade;

    BattleExpState() = default;
    explicit BattleExpState(UserRef<SceneObject> building) : Building(std::move(building)) {}
};

VANTREL_ENUM(HospitalTab, int32_t,
    BuildingInfo = 0, Healing = 1, Hospital = 2, MassacreLosses = 3, SubscriptionsLosses = 4)

/// Opens the screen where the player gets lost troops back.
class HospitalFormState : public StateFor<FormType::HospitalForm> {
public:
    UserRef<SceneObject> Building;
    HospitalTab TabToOpen = HospitalTab::Healing;

    HospitalFormState() = default;
    explicit HospitalFormState(UserRef<SceneObject> building) : Building(std::move(building)) {}
};

VANTREL_ENUM(CommandCenterTab, int32_t,
    Info = 0, TroopsInSector = 1, UnitsAtFront = 2, MovingUnits = 3, Settlements = 4, ProtectionAndResources = 5)

/// Opens the screen that shows all troops and marches of the player.
class CommandCenterState : public StateFor<FormType::CommandCenter> {
public:
    CommandCenterTab TabToOpen = CommandCenterTab::Info;

    explicit CommandCenterState(CommandCenterTab tab = CommandCenterTab::Info) : TabToOpen(tab) {}
};

}
