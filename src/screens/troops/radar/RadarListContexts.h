#pragma once

#include "screens/controls/InputControls.h"
#include "screens/troops/commandcenter/LocationItemContext.h"
#include "screens/troops/radar/RaidLocationContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

enum class BlackMarketItemTypeId : int32_t;

/// A list of the raid locations that the player's radar has found. Shows either ordinary locations or, if `isFuture` is
/// true, those where only troops of the future city can fight. The list is used as a screen and as a tab.
class RadarRaidLocationsContext : public FormContext<Object> {
    VANTREL_OBJECT(RadarRaidLocationsContext)
public:
    VANTREL_NESTED_ENUM(Types, int32_t, All = 0, Attack = 1, Defence = 2)
    VANTREL_NESTED_ENUM(RaidLocationSortOrder, int32_t, Decrease = 0, Increase = 1)

    RadarRaidLocationsContext() = default;
    explicit RadarRaidLocationsContext(bool isFuture) : _isFuture(isFuture) {}

    Child<ContextList<RaidLocationContext>> Collection;
    Child<DropDownContext> DropDownMenuTypes, DropDownMenuState;
    StringProperty SearchRadius;
    /// The number of marches to raid locations and their limit.
    StringProperty MovingUnitsCountInfo;
    BoolProperty HasAnyLocations;
    /// The reason why the list is empty.
    StringProperty EmptyText;
    /// True if there are no raid locations now. `Time` is the time until new ones appear.
    BoolProperty UpdateLocationsTimeVisibility;
    StringProperty Time;

    /// True if the list shows locations of the future city and the player has no access to this city yet.
    BoolProperty IsLocked;
    /// True if the player can use items to get more raid locations. New players must first win their first raids.
    BoolProperty AdditionalRaidLocationsEnabled;
    IntProperty OwnedItems;
    // The server can disable stories (series of raids) and mines. `HasStory` and `HasMines` are true if they are
    // enabled. Buttons then lead to their tabs.
    BoolProperty HasStory, HasMines;

    void OnStoryClick();
    void OnMinesClick();
    void OnOpenFutureRequirementsPopup();
    /// Offers the items that add more raid locations.
    void ClickAddMoreLocations();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnDisabled() override;

private:
    List<Ref<RaidLocation>> FilterAndSort(const List<Ref<RaidLocation>>& locations) const;
    bool CanAddLocations(const UserReadGuard& user) const;
    /// Returns the type of the items that add more raid locations.
    BlackMarketItemTypeId ItemType() const;

    const bool _isFuture = false;
    const Action<> _onFilter{this, &RadarRaidLocationsContext::MarkAsDirty};
};

/// A list of the mines that the radar has found. Shows either dynamic mines, which appear and disappear on the map, or
/// ordinary ones.
class RadarLocationsContext : public RefreshableContext {
    VANTREL_OBJECT(RadarLocationsContext)
public:
    VANTREL_NESTED_ENUM(States, int32_t, All = 0, Free = 1, Occupied = 2, OccupiedByAlliance = 3)

    RadarLocationsContext() = default;
    explicit RadarLocationsContext(bool isDynamic) : _isDynamic(isDynamic) {}

    Child<ContextList<LocationItemContext>> Collection;
    Child<DropDownContext> DropDownMenuTypes, DropDownMenuState;
    StringProperty SearchRadius;
    /// The reason why the list is empty. "" until the server has answered.
    StringProperty EmptyText;
    BoolProperty IsLoading;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void LoadMines(const UserReadGuard& user, const List<int64_t>& occupiedIds);
    bool IsShown(const UserReadGuard& user, const LocationNote& note) const;
    void ShowMines(const UserReadGuard& user, const List<Ref<const LocationNote>>& mines,
                   const List<int64_t>& occupiedIds);

    const bool _isDynamic = false;
    List<int64_t> _occupied;  // ids of the mines that the player holds
    int32_t _minesCount = 0;  // mines that the radar had found at the last refresh
    const Action<> _onFilter{this, &RadarLocationsContext::MarkAsDirty};
};

}
