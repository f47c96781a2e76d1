#pragma once

#include "screens/scene/map/GlobalMapItemContexts.h"
#include "screens/scene/map/TransferContexts.h"
#include "viewmodel/containers/ObservableSet.h"

namespace vantrel {

/// A possible place for an alliance's city.
class AllianceCityPlace : public Object {
public:
    const MapPosStruct Position;
    explicit AllianceCityPlace(MapPosStruct position) : Position(position) {}
    MapId GetMapId() const { return MapId(static_cast<int64_t>(Position.X), Position.Y); }
};

/// A possible place for an alliance's city, shown on the map. A tap opens a popup for founding the city or moving it
/// there.
class GlobalMapAllianceCityPlaceContext : public GlobalMapNoteContext<const AllianceCityPlace> {
    VANTREL_OBJECT(GlobalMapAllianceCityPlaceContext)
    void OpenMenu() override;

protected:
    void OnRefresh(const UserReadGuard& user) override { Position.Set(Note()->Position); }
};

/// Shows the possible places for the alliance's city while the player selects one on the map.
class AllianceCityPlacesContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityPlacesContext)
public:
    Child<ObservableSet<GlobalMapAllianceCityPlaceContext, AllianceCityPlace>> Places;
    BoolProperty ShowAllianceCityPlaces, ShowBuildButton;
    /// True if the alliance has no city yet.
    BoolProperty IsFounding;
    /// On some maps, cities have fixed places, and the player taps one of `Places`. On the other maps, a city can stand
    /// anywhere, and the player selects the place with `Transfer`.
    Child<CitiesTransferContext> Transfer;
    /// Sent when the city was founded, moved or removed. The map must then be updated.
    Notice<> CityChanged;
    /// Sent when the player wants to see the nearest place for the city. The argument is the position of this place.
    Notice<MapPosStruct> PlaceWanted;

    /// Returns true if the player is allowed to found or move the alliance's city.
    static bool MayChoose(const UserReadGuard& user);
    /// Opens the map, where the player chooses a place for the alliance's city.
    static void Choose();
    void OnSwitchBuildStateClick();
    void OnGoToNearestAllianceCityPlace();
    /// Shows the free places in the visible part of the map. Call this after this part was loaded, because the client
    /// only knows the objects in loaded parts.
    void FillEmptySlots(const MapRectStruct& seen);

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void GoToNearest(const MapRectStruct& area);

    MapRectStruct _visibleArea;
    std::optional<MapPosStruct> _city;
};

}
