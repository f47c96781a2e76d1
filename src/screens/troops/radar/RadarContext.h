#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/troops/radar/RadarListContexts.h"
#include "screens/troops/radar/StoryMapContexts.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The screen of the radar. It has a tab for each type of target that the radar finds.
class RadarContext : public FormContext<Object> {
    VANTREL_OBJECT(RadarContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t,
        BuildingInfo = 0, RaidLocations = 1, FutureInfestations = 2, SideMissions = 3, Locations = 4, DynamicMines = 5)

    Child<BuildingInfoTabContext> BuildingInfo;
    Child<RadarRaidLocationsContext> RaidLocations{false}, FutureInfestations{true};
    Child<StoryMapInfoContext> SideMissions;
    Child<RadarLocationsContext> Locations{false}, DynamicMines{true};
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{BuildingInfo, RaidLocations, FutureInfestations,
                                                                SideMissions, Locations, DynamicMines}};
    // The server can disable these types of targets. True if the tab for the type is visible.
    BoolProperty CanShowFutureTab, SideMissionTabShow, CanShowMinesTab, CanShowDynamicMinesTab;
    // The number of targets on the tabs `RaidLocations`, `FutureInfestations`, `Locations` and `DynamicMines`.
    IntProperty FoundCount, FutureInfestationsCount, LocationsCount, DynamicLocationsCount;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnEnabled() override;

private:
    void LoadMines(const UserReadGuard& user);
    void SetLoadingState(bool isLoading);

    /// The level of the radar at the last request for mines.
    int32_t _radarLevel = 0;
};

}
