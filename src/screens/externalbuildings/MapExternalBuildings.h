#pragma once

#include <optional>

#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotsData.h"
#include "screens/externalbuildings/ExternalBuildingWorkContext.h"
#include "screens/scene/map/GlobalMapItemContexts.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/containers/ObservableSet.h"

namespace vantrel {

/// A building outside of its owner's base.
class GlobalMapExternalBuildingContext : public GlobalMapItemContext {
    VANTREL_OBJECT(GlobalMapExternalBuildingContext)
public:
    StringProperty Name;
    IntProperty Level;
    /// An `ExternalBuildingTypeId`.
    IntProperty TypeId;
    BoolProperty IsCurrentUser, IsBroken, CanRepair;
    /// It has made something for the player.
    BoolProperty CollectAvailable;
    /// The next level can be paid at once.
    BoolProperty UpgradeAvailable;
    /// It loses its slot soon, as that was lent for a time.
    BoolProperty ShowAlarm;
    /// On the player's own one.
    Child<ExternalBuildingWorkContext> Work;

    void Set(const Ref<ExternalSlot>& own);
    void Set(const Ref<ExternalSlotNote>& note);
    void OpenMenu() override;
    MapPosStruct GetOwnerPosition() const override { return _ownerPosition; }
    void OnRepair();
    void OnCollectResources();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void Show(ExternalBuildingTypeId type, int32_t level, bool isBroken);
    bool Renew();
    bool IsLosingSlot(const UserReadGuard& user, const ExternalBuilding& building) const;

    Ref<ExternalSlot> _own;
    Ref<ExternalSlotNote> _note;
    ExternalBuildingTypeId _type{};
    int32_t _buildingId = 0;  // of the player's own
    MapPosStruct _ownerPosition;
};

/// A cell where the player could put a building.
class ExternalSlotCell : public Implements<Object, IMapObject> {
public:
    const MapPosStruct Pos;
    const bool HasBuilding;
    /// Nothing else is in the way.
    const bool CanBuild;
    const Action<MapPosStruct> Use;

    ExternalSlotCell(MapPosStruct pos, bool hasBuilding, bool canBuild, Action<MapPosStruct> use)
        : Pos(pos), HasBuilding(hasBuilding), CanBuild(canBuild), Use(std::move(use)) {}
    MapId GetMapId() const override { return MapId(Pos.X, Pos.Y); }
};

class GlobalMapExternalSlotContext : public GlobalMapItemContext {
    VANTREL_OBJECT(GlobalMapExternalSlotContext)
public:
    BoolProperty CanBuild;

    void Set(const Ref<ExternalSlotCell>& cell);
    /// Asks whether to use it.
    void OpenMenu() override;

private:
    Ref<ExternalSlotCell> _cell;
};

/// The buildings outside of bases, and the cells around the player's own while he chooses one for a building.
class GlobalMapExternalBuildingsContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapExternalBuildingsContext)
public:
    Child<ObservableSet<GlobalMapExternalBuildingContext, ExternalSlot>> Own;
    Child<ObservableSet<GlobalMapExternalBuildingContext, ExternalSlotNote>> Others;
    Child<ObservableSet<GlobalMapExternalSlotContext, ExternalSlotCell>> Cells;
    /// The game has them.
    BoolProperty ExternalBuildingsEnable;
    BoolProperty IsPlacing;
    /// How many buildings he can still put up with what he has; "" for none.
    StringProperty ExternalSlotsAvailableCount;
    IntProperty BrokenCount;
    /// Until the first of the lent slots is gone; "" when there is none.
    StringProperty TimeToExpire;
    BoolProperty ShowAdditionalSlotWarning;

    /// Of those players; the list may be absent.
    void ShowOthers(const List<Ref<const UserNote>>& owners);
    /// A new one, or one that comes out of storage.
    void BeginPlacing(ExternalBuildingTypeId type, std::optional<int32_t> buildingId);
    void EndPlacing();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { ShowExpiry(user); }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ShowCells(const UserReadGuard& user);
    void ShowExpiry(const UserReadGuard& user);
    void Place(MapPosStruct pos);

    struct Building {
        ExternalBuildingTypeId Type;
        std::optional<int32_t> Id;
    };
    std::optional<Building> _placed;
    void OnPopup(Link<IPopupState> popup);
    const Action<Link<IPopupState>> _onPopup{this, &GlobalMapExternalBuildingsContext::OnPopup};
    const Action<> _onMapUpdated{this, &GlobalMapExternalBuildingsContext::MarkAsDirty};
};

}
