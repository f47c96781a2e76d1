#pragma once

#include "screens/buildings/BuildingInfoContext.h"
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
        bool IsRecommended;
        UserRef<SceneObject> CurrentRobotRef;
    };
    static int32_t KeyOf(const Data& data);

    IntProperty BuildingTypeId;
    StringProperty Name, Description;
    BoolProperty IsLocked;
    /// A quest asks for it.
    BoolProperty IsRecommended;
    /// Absent without a limit.
    StringProperty CountText;
    /// What it adds to the defence, and how strong a robot is; "" for nothing.
    StringProperty DefensePercentValue;
    Child<BuildingSaleInfoContext> SaleInfo;
    /// The first thing that a locked one still needs.
    StringProperty Missing;
    Child<StatueAchievementProgressContext> StatueProgress;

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
    /// Those for the map, in place of all others.
    Child<ExternalBuildingsShopContext> Outside;
    BoolProperty IsShowOutsideBuildings;
    /// The place in the list to scroll to.
    IntProperty PositionScroll;

    void OnBackClick() override;
    void Close() override;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    using Types = List<Ref<const SceneObjectType>>;

    std::optional<SlotKindId> CurrentSlotKind() const;
    /// For the walls, and what stands there.
    bool IsDefensive() const;
    Types GetAvailableBuildings(const UserReadGuard& user) const;
    bool CheckLayer(const SceneObjectType& type) const;
    void ShowBuildings(const UserReadGuard& user, const Types& types);
    void TellVisit() const;

    std::optional<int32_t> _recommended;
};

}
