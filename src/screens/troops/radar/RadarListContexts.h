#pragma once

#include "screens/controls/InputControls.h"
#include "screens/troops/commandcenter/LocationItemContext.h"
#include "screens/troops/radar/RaidLocationContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

enum class BlackMarketItemTypeId : int32_t;

/// The raid locations that the player's radar has found, or those of the future. A screen of its own, or a tab.
class RadarRaidLocationsContext : public FormContext<Object> {
    VANTREL_OBJECT(RadarRaidLocationsContext)
public:
    VANTREL_NESTED_ENUM(Types, int32_t, All = 0, Attack = 1, Deffence = 2)
    VANTREL_NESTED_ENUM(RaidLocationSortOrder, int32_t, Decrease = 0, Increase = 1)

    RadarRaidLocationsContext() = default;
    explicit RadarRaidLocationsContext(bool isFuture) : _isFuture(isFuture) {}

    Child<ContextList<RaidLocationContext>> Collection;
    Child<DropDownContext> DropDownMenuTypes, DropDownMenuState;
    StringProperty SearchRadius;
    /// How many marches are on their way to them, of how many there may be.
    StringProperty MovingUnitsCountInfo;
    BoolProperty HasAnyLocations;
    /// Why none is shown.
    StringProperty EmptyText;
    /// There are none; new ones come after this time.
    BoolProperty UpdateLocationsTimeVisibility;
    StringProperty Time;

    /// The future city isn't open yet.
    BoolProperty IsLocked;
    /// An item brings more, once the player has won the first ones.
    BoolProperty AdditionalRaidLocationsEnabled;
    IntProperty OwnedItems;
    /// What else the radar finds, which has its own tabs.
    BoolProperty HasStory, HasMines;

    void OnStoryClick();
    void OnMinesClick();
    void OnOpenFutureRequirementsPopup();
    /// With an item.
    void ClickAddMoreLocations();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnDisabled() override;

private:
    BlackMarketItemTypeId ItemType() const;

    const bool _isFuture = false;
    const Action<> _onFilter{this, &RadarRaidLocationsContext::MarkAsDirty};
};

/// The mines that the radar has found, of one of the two kinds.
class RadarLocationsContext : public RefreshableContext {
    VANTREL_OBJECT(RadarLocationsContext)
public:
    VANTREL_NESTED_ENUM(States, int32_t, All = 0, Free = 1, Occupied = 2, OccupiedByAlliance = 3)

    RadarLocationsContext() = default;
    explicit RadarLocationsContext(bool isDynamic) : _isDynamic(isDynamic) {}

    Child<ContextList<LocationItemContext>> Collection;
    Child<DropDownContext> DropDownMenuTypes, DropDownMenuState;
    StringProperty SearchRadius;
    /// Why the list is empty, once that is known.
    StringProperty EmptyText;
    BoolProperty IsLoading;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool IsShown(const UserReadGuard& user, const LocationNote& note) const;

    const bool _isDynamic = false;
    List<int64_t> _occupied;  // by the player's own
    const Action<> _onFilter{this, &RadarLocationsContext::MarkAsDirty};
};

}
