#pragma once

#include "base/Action.h"
#include "screens/scene/map/MapProperties.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A cell of the map near the selected place.
class TransferTileContext : public Context {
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
    /// The number of the picture of the base or city.
    IntProperty GlobalMapImageProperty;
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
    /// True if the player can select a new place for the base now. The map of bases must be shown, and the base must
    /// not be moving. Always false on servers where bases can only stand at fixed places.
    BoolProperty CanMoveSector;
    BoolProperty ShowSectorTeleport;

    /// Starts or ends the selection of a new place for the base. If the player lacks the item for moving the base,
    /// offers to buy it first.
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
    /// True if the cells for selecting a place are shown. Always false on servers where cities can only stand at fixed
    /// places, because the map marks these places instead.
    BoolProperty IsShown;

    /// Returns the elements of `places` where the city can be built. `area` is the part of the map that contains them.
    static List<Ref<MapPos>> GetFree(const MapRectStruct& area, const List<Ref<MapPos>>& places);
    void OnApplyClick();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Returns false if another city is too near to a new city at `place`. Also adds the cells of the new city on which
    /// a mine or a tower stands to `occupiedCells`.
    static bool IsFarFromCities(MapPosStruct place, List<MapPosStruct>& occupiedCells);
};

}
