#pragma once

#include "base/Action.h"
#include "screens/scene/map/MapProperties.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A cell around the place that the player looks at.
class TransferTileContext : public SimpleContext {
    VANTREL_OBJECT(TransferTileContext)
    MapPosProperty Position;
    BoolProperty IsFree;
};

/// The player looks on the map for a place for something, and sees the cells that it would take there.
class BaseTransferContext : public RefreshableContext {
    VANTREL_OBJECT(BaseTransferContext)
public:
    /// Where he looks.
    BoolProperty CanBuild;
    Child<ContextList<TransferTileContext>> InsideTiles;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void ShowTiles(const MapRectStruct& area, const Func<bool(MapPosStruct)>& isFree);
    /// On the map, and no water or rock.
    static bool IsLand(MapPosStruct cell);
    /// By others, and by raids and monsters that only he sees.
    static void AddTaken(const UserReadGuard& user, const MapRectStruct& area, List<MapPosStruct>& taken);

    const Action<> _refresh{this, &BaseTransferContext::MarkAsDirty};
};

/// For his base. Only the cell in the middle must be free; those around it tell how narrow it gets.
class SectorsTransferContext : public BaseTransferContext {
    VANTREL_OBJECT(SectorsTransferContext)
public:
    /// Any free place will do. On the first version of the map only those will that are held free.
    BoolProperty CanMoveSector;
    BoolProperty ShowSectorTeleport;
    /// What the base looks like.
    IntProperty GlobalMapImageProperty;

    /// Begins or ends the search. It takes an item, which he may buy here.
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

/// For his alliance's city, which needs all of them, and no other city near.
class CitiesTransferContext : public BaseTransferContext {
    VANTREL_OBJECT(CitiesTransferContext)
public:
    /// Any free place will do. Otherwise the map marks those that will.
    BoolProperty IsShown;

    /// Those where the city could stand, by what is known of that part of the map.
    static List<Ref<MapPos>> GetFree(const MapRectStruct& area, const List<Ref<MapPos>>& places);
    void OnApplyClick();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Adds to `taken` what stands on its cells there. False where it can't stand at all.
    static bool IsAlone(MapPosStruct place, List<MapPosStruct>& taken);
};

}
