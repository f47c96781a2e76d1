#pragma once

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

/// The player looks on the map for a new place for his base. Only the cell in the middle of what he sees must be free;
/// those around it tell how narrow it gets.
class SectorsTransferContext : public RefreshableContext {
    VANTREL_OBJECT(SectorsTransferContext)
public:
    /// Any free place will do. On the first version of the map only those will that are held free.
    BoolProperty CanMoveSector;
    BoolProperty ShowSectorTeleport;
    /// There, in the middle.
    BoolProperty CanBuild;
    Child<ContextList<TransferTileContext>> InsideTiles;

    /// Begins or ends the search. It takes an item, which he may buy here.
    void OnSectorTeleportClick();
    void OnApplyClick();

    void ShowTeleport() { Show(true); }
    void HideTeleport() { Show(false); }

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void Show(bool show);
    void ShowTiles();
    const Action<> _onMoved{this, &SectorsTransferContext::MarkAsDirty};
};

}
