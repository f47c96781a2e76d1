#pragma once

#include "base/HashSet.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNote.h"
#include "model/map/MapCommands.h"
#include "model/map/RaidLocation.h"
#include "model/map/Unit.h"
#include "model/map/UnitNote.h"
#include "model/map/UserNote.h"
#include "screens/externalbuildings/MapExternalBuildings.h"
#include "screens/scene/map/AllianceCityPlacesContext.h"
#include "screens/scene/map/GlobalMapUnitContext.h"
#include "screens/scene/map/SectorsTransferContext.h"
#include "viewmodel/containers/ObservableSet.h"

namespace vantrel {

/// The world map that all players share: where the player looks, and what stands and moves there. What isn't known is
/// asked of the server, one part at a time.
class GlobalMapContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapContext)
public:
    GlobalMapContext();

    Child<ObservableSet<GlobalMapSectorContext, UserNote>> Sectors;
    Child<ObservableSet<GlobalMapLocationContext, LocationNote>> Locations;
    Child<ObservableSet<GlobalMapTowerLocationContext, LocationNote>> TowerLocations;
    Child<ObservableSet<GlobalMapAllianceCityContext, LocationNote>> AllianceCities;
    Child<AllianceCityPlacesContext> CityPlaces;
    Child<ObservableSet<GlobalMapRaidLocationContext, RaidLocation>> Raids;
    Child<ObservableSet<GlobalMapMonsterContext, UserMonster>> Monsters;
    Child<ObservableSet<GlobalMapUnitContext, Unit>> Units;
    Child<ObservableSet<GlobalMapUnitContext, UnitNote>> OtherUnits;
    Child<GlobalMapExternalBuildingsContext> ExternalBuildings;
    /// The middle of what is seen. Setting it moves the view.
    MapPosProperty CurrentPosition;
    /// What is seen. The view sets it.
    MapRectProperty CurrentRect;
    /// All there is of the map, and a hole in it.
    MapRectProperty MapSize, MissingRect;
    MapPosProperty UserPosition;
    Child<SectorsTransferContext> SectorTransfer;
    /// Something is on its way from the server.
    BoolProperty CommandExecuting;

    void OnGoHomeClick();
    /// Tells the player when there is no such place.
    void GoToPosition(int32_t x, int32_t y);

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;

private:
    void RefreshMap();
    void ShowCached(const MapRect& rect);
    void Show(const Ref<MapOutput>& output);
    void ShowOwn(const UserReadGuard& user);
    void ShowOtherUnits(const List<Ref<const UnitNote>>& notes);

    bool _mapDirty = false;  // another request is owed
    MapPosStruct _lastUserPosition;
    const Action<> _onRectChanged{this, &GlobalMapContext::RefreshMap};
    const Action<MapPosStruct> _onPlaceWanted{[this](MapPosStruct pos) { CurrentPosition.Set(pos); }};
};

}
