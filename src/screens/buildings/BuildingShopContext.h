#pragma once

#include "base/Dictionary.h"
#include "screens/externalbuildings/ExternalBuildingsShopContext.h"
#include "screens/forms/BuildingStates.h"
#include "screens/scene/actionpanel/ActionPanelWorkers.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class SlotKindId : int32_t;

/// A building that can be placed.
class BuildingShopItemContext : public SimpleContext {
    VANTREL_OBJECT(BuildingShopItemContext)
public:
    struct Data {
        Ref<const SceneObjectType> Type;
        std::optional<int32_t> SlotId;
        bool IsLocked;
        UserRef<SceneObject> CurrentRobotRef;
    };

    IntProperty BuildingTypeId;
    StringProperty Name, Description;
    BoolProperty IsLocked;
    IntProperty BuildingsCount, BuildingsLimit;
    /// Absent without a limit.
    StringProperty CountText;
    IntProperty DefenseValue;

    void Set(const UserReadGuard& user, const Data& data);
    void OnOpenCallback();

private:
    Data _data;
};

/// What the player may place on a slot: he chooses one here and builds it on its own screen.
class BuildingShopContext : public FormContext<BuildingShopState> {
    VANTREL_OBJECT(BuildingShopContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, RegularBuildings = 0, Workers = 1, DefensiveBuildings = 2, OutsideBuildings = 3)

    Child<ContextList<BuildingShopItemContext>> Buildings;
    /// Who could build, or how to get them; not for defence.
    Child<ContextList<ActionPanelBuildItemContext>> Workers;
    BoolProperty IsShowDefensiveBuildings;
    /// Those for the map, in place of all others.
    Child<ExternalBuildingsShopContext> Outside;
    BoolProperty IsShowOutsideBuildings;
    /// The place in the list to scroll to.
    IntProperty PositionScroll;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    std::optional<SlotKindId> CurrentSlotKind() const;
    List<Ref<const SceneObjectType>> GetAvailableBuildings(const UserReadGuard& user, Tab tab) const;
    bool CheckLayer(const SceneObjectType& type) const;
};

}
