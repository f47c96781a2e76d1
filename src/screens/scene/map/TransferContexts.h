#pragma once

#include "base/Action.h"
#include "screens/scene/map/MapProperties.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A cell of the map near the selected place.
class TransferTileContext : public SimpleContext {
    VANTREL_OBJECT(TransferTileContext)
    MapPosProperty Position;
    BoolProperty IsFree;
};

/// Base class for selecting a place on the map. Shows which cells around the centre of the screen are free.
class BaseTransferContext : public RefreshableContext {
    VANTREL_OBJECT(BaseTransferContext)
public:
    /// True if the player can select the place in the centre of the screen.
    BoolProperty CanBuild;
    Child<ContextList<TransferTileContext>> InsideTiles;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void ShowTiles(const MapRectStruct& area, const Func<bool(MapPosStruct)>& isFree);
    /// Returns true if the cell is on the map and isn't water or rock.
    static bool IsLand(MapPosStruct cell);
    /// Adds the occupied cells in an area. This includes raid locations and monsters that only this player can see.
    static void AddTaken(const UserReadGuard& user, const MapRectStruct& area, List<MapPosStruct>& taken);

    const Action<> _refresh{this, &BaseTransferContext::MarkAsDirty};
};

/// Selects a new place for the player's base. Only the cell in the centre must be free. The cells around it are shown
/// for information.
class SectorsTransferContext : public BaseTransferContext {
    VANTREL_OBJECT(SectorsTransferContext)
public:
    /// True if the base can move to any free place. In the first version of the map, it can only move to reserved
    /// places.
    BoolProperty CanMoveSector;
    BoolProperty ShowSectorTeleport;
    /// The number of the picture of the base.
    IntProperty GlobalMapImageProperty;

    /// Starts or ends the selection of a new place for the base. Moving the base takes an item, which the player can
    /// buy here.
    void OnSectorTeleportClick();
    void OnApplyClick();

    void ShowTeleport() { Show(true); }
    void HideTeleport() { Show(false); }

protected:
    void OnDisabled() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void Show(bool show);
};

/// Selects a place for the alliance's city. All shown cells must be free, and no other city may be near.
class CitiesTransferContext : public BaseTransferContext {
    VANTREL_OBJECT(CitiesTransferContext)
public:
    /// True if the cells for selecting a place are shown. On maps with fixed places for cities, markers are shown
    /// instead.
    BoolProperty IsShown;

    /// Returns the places where the city can be built. Only the known objects in this part of the map are considered.
    static List<Ref<MapPos>> GetFree(const MapRectStruct& area, const List<Ref<MapPos>>& places);
    void OnApplyClick();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Returns false if another city is too near. If another location stands on a cell of the new city, adds this cell
    /// to `occupiedCells`.
    static bool IsFarFromCities(MapPosStruct place, List<MapPosStruct>& occupiedCells);
};

}
