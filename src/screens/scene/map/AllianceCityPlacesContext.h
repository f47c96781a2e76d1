#pragma once

#include "screens/scene/map/GlobalMapItemContexts.h"
#include "screens/scene/map/TransferContexts.h"
#include "viewmodel/containers/ObservableSet.h"

namespace vantrel {

/// A place where an alliance's city could stand.
class AllianceCityPlace : public Object {
public:
    const MapPosStruct Position;
    explicit AllianceCityPlace(MapPosStruct position) : Position(position) {}
    MapId GetMapId() const { return MapId(static_cast<int64_t>(Position.X), Position.Y); }
};

/// Such a place on the map. A tap offers to found the city there, or to move it.
class GlobalMapAllianceCityPlaceContext : public GlobalMapNoteContext<const AllianceCityPlace> {
    VANTREL_OBJECT(GlobalMapAllianceCityPlaceContext)
    void OpenMenu() override;

protected:
    void OnRefresh(const UserReadGuard& user) override { Position.Set(Note()->Position); }
};

/// The places for the player's alliance, while he chooses one on the map.
class AllianceCityPlacesContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityPlacesContext)
public:
    Child<ObservableSet<GlobalMapAllianceCityPlaceContext, AllianceCityPlace>> Places;
    BoolProperty ShowAllianceCityPlaces, ShowBuildButton;
    /// There is no city yet.
    BoolProperty IsFounding;
    /// Other places, on a map where any free one will do.
    Child<CitiesTransferContext> Transfer;
    /// The city has appeared, moved or gone: the map isn't as it was.
    Notice<> CityChanged;
    /// The player wants to see the nearest place.
    Notice<MapPosStruct> PlaceWanted;

    /// Whether the player may found the alliance's city, or move it.
    static bool MayChoose(const UserReadGuard& user);
    /// Opens the map for it.
    static void Choose();
    void OnSwitchBuildStateClick();
    void OnGoToNearestAllianceCityPlace();
    /// What the player sees now, of which everything is known.
    void FillEmptySlots(const MapRectStruct& seen);

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void GoToNearest(const MapRectStruct& area);

    MapRectStruct _seen;
    std::optional<MapPosStruct> _city;
};

}
