#pragma once

#include "base/HashSet.h"
#include "core/EventSubscriber.h"
#include "model/army/Unit.h"
#include "model/army/UnitNote.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNote.h"
#include "model/map/MapCommands.h"
#include "model/map/RaidLocation.h"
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

/// The two forms of the world map. `Normal` is the map of bases, which also shows marches. `Towers` is the map of
/// towers, which shows the territories of the alliances.
VANTREL_ENUM(GlobalMapStates, int32_t, Normal = 0, Towers = 1)

/// The world map, which all players share. It contains the visible position and the objects on the map. When the camera
/// moves, it requests the objects there from the server.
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
    BoolProperty HasRaids;  // true if raid locations are visible
    Child<ObservableSet<GlobalMapMonsterContext, UserMonster>> Monsters;
    Child<ObservableSet<GlobalMapUnitContext, Unit>> Units;
    /// The player's marches to and from raid locations. `Units` contains the player's other marches.
    Child<ObservableSet<GlobalMapUnitContext, Unit>> RaidUnits;
    Child<ObservableSet<GlobalMapUnitContext, UnitNote>> OtherUnits;
    Child<GlobalMapExternalBuildingsContext> ExternalBuildings;
    /// The position in the centre of the screen on the map of bases. Setting this moves the camera.
    MapPosProperty CurrentPosition;
    /// The visible part of the map of bases. The view sets this.
    MapRectProperty CurrentRect;
    // Like `CurrentPosition` and `CurrentRect`, but on the map of towers.
    MapPosProperty CurrentTowersPosition;
    MapRectProperty CurrentTowersRect;
    /// `CurrentPosition` or `CurrentTowersPosition`, depending on the map that is shown.
    MapPosProperty MapCoordinates;
    StringProperty Place;  // `MapCoordinates` as text
    /// The map that is shown: the map of bases or the map of towers. Contains a `GlobalMapStates`.
    IntProperty GlobalMapMode;
    /// Sent after the server has answered with the objects in the visible part.
    Notice<> MapUpdated;
    /// Sent after the towers and cities in a part of the map were loaded.
    Notice<const MapRectStruct&> TowersLocationUpdated;
    /// Sent when the player taps an object. The argument is its position.
    Notice<MapPosStruct> Approached;
    /// The area of the whole map.
    MapRectProperty MapSize;
    /// A hole in the map of bases. There is no land in this rectangle, so nothing can stand there.
    MapRectProperty MissingRect;
    MapPosProperty UserPosition;
    Child<SectorsTransferContext> SectorTransfer;
    Child<MapPosContext> MapPosInput;
    /// Information about the march that the player has tapped.
    Child<MovingUnitInfoContext> UnitInfo;
    Child<GlobalMapSquadAmountContext> SquadAmount;
    /// True while the map waits for an answer of the server.
    BoolProperty CommandExecuting;
    /// True if the quest about outposts has led the player to the map. A pointer then shows the button for outposts.
    BoolProperty ShowPointerForAnnexTutorial;

    bool IsTowersMode() const { return GlobalMapMode == GlobalMapStates::Towers; }
    /// Switches between the map of bases and the map of towers at once. To switch with a transition, call
    /// `MainSceneManager::SwitchMap` instead.
    void InvertMapMode();
    void Show(MapPosStruct pos, GlobalMapStates mode);

    void OnGoHomeClick();
    void OnGoToRaidersClick();
    /// Shows the player's own base on the map of bases.
    void OnGoMapOwnSector();
    /// In spite of its name, moves the camera to the centre of the map of bases, not to a player.
    void OnGoToDemoUserClick();
    void OnGoToButtonClick();
    void OnSwitchModeClick();
    void OnMoveBaseClick();
    void OnNotes();
    void OnRadarButtonClick();
    void OnExternalBuildingsClick();
    /// Closes the menus of objects on the map.
    static void CloseMenus();
    /// Moves the camera to a position on the current map. If the position is outside the map, shows a message instead.
    void GoToPosition(MapPosStruct pos);

    /// True while the player types coordinates, or chooses a place for an outpost, a base or a city.
    bool IsToolOpen() const;
    /// Closes the tools that select a position on the map, because only one can be open at a time.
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
    /// Requests the objects in the visible part of the map. Shows no errors, because the player hasn't started the
    /// request.
    void RefreshMap();
    /// Requests the towers from the server. Shows no errors. If `isQuiet` is true, also shows no loading indicator.
    void RefreshTowers(bool isQuiet);
    void OnAnswered();
    void ShowCoordinates();
    /// Makes room for the keypad on which the player types coordinates: stops placing an outpost and hides the
    /// information about a march. Placing a base or a city continues, because the typed coordinates can select its
    /// place.
    void MakeRoomForKeypad();
    /// Requests the current data of mines that the player's troops have just occupied or left.
    void UpdateOccupiedLocations(const UserReadGuard& user);
    void RequestLeftLocations(const List<int64_t>& ids);
    void ShowCached(const MapRect& rect);
    void Show(const Ref<MapOutput>& output);
    /// Shows raid locations and monsters, which only this player can see.
    void ShowTargets(const UserReadGuard& user);
    void ShowUnits(const UserReadGuard& user);
    void ShowOtherUnits(const List<Ref<const UnitNote>>& notes);

    bool _isRequesting = false;  // true while a part is requested, even if it is already known
    bool _mapDirty = false;  // true if another request must follow
    bool _mayRetryAtOnce = true;  // false after a retry, until the map was loaded again
    const Ref<QuietRequest> _towersUpdate = New<QuietRequest>(TimeSpan::FromSeconds(30));
    MapPosStruct _lastUserPosition;
    List<int64_t> _occupied = List<int64_t>::New();
    EventSubscriber _subscriber;
    const Action<> _onRectChanged{this, &GlobalMapContext::RefreshMap};
    const Action<> _onMoved{this, &GlobalMapContext::ShowCoordinates};
    const Action<> _onKeypadShown{this, &GlobalMapContext::MakeRoomForKeypad};
    const Action<MapPosStruct> _onPlaceChosen{this, &GlobalMapContext::GoToPosition};
};

}
