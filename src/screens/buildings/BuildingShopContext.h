#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/externalbuildings/ExternalBuildingsShopContext.h"
#include "screens/forms/BuildingStates.h"
#include "screens/scene/actionpanel/ActionPanelWorkers.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class SlotKindId : int32_t;

/// A row for a building that the player can build.
class BuildingShopItemContext : public Context {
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
    /// True if a quest asks for this building.
    BoolProperty IsRecommended;
    /// The player's number of buildings of this type, and the maximum, for example "2 / 5". "" if there is no limit.
    StringProperty CountText;
    /// The defence bonus, and the power of a robot. "" if there is none.
    StringProperty DefencePercentValue;
    Child<BuildingSaleInfoContext> SaleInfo;
    /// The first missing requirement of a locked building.
    StringProperty Missing;
    Child<StatueAchievementProgressContext> StatueProgress;

    void Set(const UserReadGuard& user, const Data& data);
    /// Updates the price, which is red while the player can't pay it.
    void ShowPrice(const UserReadGuard& user);
    void OnOpenCallback();

private:
    Data _data;
};

/// The screen where the player chooses a building for a slot. A tap opens the building's own screen, where the player
/// can build it.
class BuildingShopContext : public FormContext<BuildingShopState> {
    VANTREL_OBJECT(BuildingShopContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, RegularBuildings = 0, Workers = 1, DefensiveBuildings = 2, OutsideBuildings = 3)

    Child<ContextList<BuildingShopItemContext>> Buildings;
    /// The player's builders, who are needed for most buildings. If the player can hire another builder, a row has a
    /// button for this. Empty if the shop shows defences, because they need no builder.
    Child<ContextList<ActionPanelBuildItemContext>> Workers;
    /// The outposts on the map. If their tab is open, they are shown instead of the other lists.
    Child<ExternalBuildingsShopContext> Outside;
    BoolProperty IsShowOutsideBuildings;
    /// True if the player has chosen a slot for one kind of building. Most buildings need another slot.
    BoolProperty IsSpecialSlot;
    /// The index of the row to scroll to.
    IntProperty PositionScroll;

    /// Opens the shop with the list of outposts.
    static void OpenOutposts();
    void OnBackClick() override;
    void Close() override;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    using Types = List<Ref<const SceneObjectType>>;

    std::optional<SlotKindId> CurrentSlotKind() const;
    /// Returns true if the slot is for walls or other defences.
    bool IsDefensive() const;
    Types GetAvailableBuildings(const UserReadGuard& user) const;
    bool CheckLayer(const SceneObjectType& type) const;
    void ShowBuildings(const UserReadGuard& user, const Types& types);
    void TellVisit() const;

    std::optional<int32_t> _recommended;
};

}
