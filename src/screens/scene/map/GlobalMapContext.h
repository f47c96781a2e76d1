#pragma once

#include "base/HashSet.h"
#include "core/EventSubscriber.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNote.h"
#include "model/map/MapCommands.h"
#include "model/map/RaidLocation.h"
#include "model/map/Unit.h"
#include "model/map/UnitNote.h"
#include "model/map/UserNote.h"
#include "net/QuietRequest.h"
#include "screens/externalbuildings/MapExternalBuildings.h"
#include "screens/scene/map/AllianceCityPlacesContext.h"
#include "screens/scene/map/MapPosContext.h"
#include "screens/scene/map/MovingUnitInfoContext.h"
#include "screens/scene/map/SquadAmountContext.h"
#include "screens/scene/map/TransferContexts.h"
#include "viewmodel/containers/ObservableSet.h"

namespace vantrel {

/// The map of bases and marches, and that of the alliances' territory.
VANTREL_ENUM(GlobalMapStates, int32_t, Normal = 0, Towers = 1)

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
    BoolProperty HasRaids;  // in sight
    Child<ObservableSet<GlobalMapMonsterContext, UserMonster>> Monsters;
    Child<ObservableSet<GlobalMapUnitContext, Unit>> Units;
    Child<ObservableSet<GlobalMapUnitContext, UnitNote>> OtherUnits;
    Child<GlobalMapExternalBuildingsContext> ExternalBuildings;
    /// The middle of what is seen. Setting it moves the view.
    MapPosProperty CurrentPosition;
    /// What is seen. The view sets it.
    MapRectProperty CurrentRect;
    // The same for the alliances' territory, of which more is seen at a time.
    MapPosProperty CurrentTowersPosition;
    MapRectProperty CurrentTowersRect;
    /// Of whichever is shown.
    MapPosProperty MapCoordinates;
    StringProperty Place;  // the same to be read
    /// One of `GlobalMapStates`.
    IntProperty GlobalMapMode;
    /// What stands in the part that is seen has come from the server.
    Notice<> MapUpdated;
    /// The towers and cities of that part are known.
    Notice<const MapRectStruct&> TowersLocationUpdated;
    /// The player has tapped what stands there.
    Notice<MapPosStruct> Approached;
    /// All there is of the map, and a hole in it.
    MapRectProperty MapSize, MissingRect;
    MapPosProperty UserPosition;
    Child<SectorsTransferContext> SectorTransfer;
    Child<MapPosContext> MapPosInput;
    /// Of the march that was tapped.
    Child<MovingUnitInfoContext> UnitInfo;
    Child<GlobalMapSquadAmountContext> SquadAmount;
    /// Something is on its way from the server.
    BoolProperty CommandExecuting;
    /// The player follows the quest about buildings outside.
    BoolProperty ShowPointerForAnnexTutorial;

    bool IsTowersMode() const { return GlobalMapMode == static_cast<int32_t>(GlobalMapStates::Towers); }
    /// Shows the other map, at the same place. `MainSceneManager` does it behind a transition.
    void InvertMapMode();
    void Show(MapPosStruct pos, GlobalMapStates mode);

    void OnGoHomeClick();
    void OnGoToRaidersClick();
    /// On the map of bases.
    void OnGoMapOwnSector();
    /// To the centre of the map.
    void OnGoToDemoUserClick();
    void OnGoToButtonClick();
    void OnSwitchModeClick();
    void OnNotes();
    void OnRadarButtonClick();
    void OnExternalBuildingsClick();
    /// Of what stands on the map.
    static void CloseMenus();
    /// Tells the player when there is no such place.
    void GoToPosition(MapPosStruct pos);

    /// True while the player types coordinates, or chooses a place for a building, a base or a city.
    bool IsToolOpen() const;
    /// Ends what the player was about to do on the map: he chooses one place at a time.
    void CloseTools();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnMapTracked();
    void RefreshMap();
    /// `isQuiet`: nobody has asked for it.
    void RefreshTowers(bool isQuiet);
    void OnAnswered();
    void ShowCoordinates();
    /// He goes on choosing a place for his base or the alliance's city, wherever he goes.
    void MakeRoomForKeys();
    /// What becomes of the locations that his troops take and leave.
    void FollowOccupied(const UserReadGuard& user);
    void ShowCached(const MapRect& rect);
    void Show(const Ref<MapOutput>& output);
    /// Raids and monsters, which the player's state has.
    void ShowTargets(const UserReadGuard& user);
    void ShowUnits(const UserReadGuard& user);
    void ShowOtherUnits(const List<Ref<const UnitNote>>& notes);

    bool _isAsking = false;  // for a part, which may be known already
    bool _mapDirty = false;  // another request is owed
    const Ref<QuietRequest> _lookAgain = New<QuietRequest>(TimeSpan::FromSeconds(30));  // at the towers
    MapPosStruct _lastUserPosition;
    List<int64_t> _occupied = List<int64_t>::New();
    EventSubscriber _subscriber;
    const Action<> _onRectChanged{this, &GlobalMapContext::RefreshMap};
    const Action<> _onMoved{this, &GlobalMapContext::ShowCoordinates};
    const Action<> _onKeysShown{this, &GlobalMapContext::MakeRoomForKeys};
    const Action<MapPosStruct> _onPlaceWanted{this, &GlobalMapContext::GoToPosition};
};

}
