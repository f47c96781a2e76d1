#pragma once

#include <optional>

#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotsData.h"
#include "screens/externalbuildings/ExternalBuildingWorkContext.h"
#include "screens/scene/map/GlobalMapItemContexts.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/containers/ObservableSet.h"

namespace vantrel {

/// An outpost on the map.
class GlobalMapExternalBuildingContext : public GlobalMapItemContext {
    VANTREL_OBJECT(GlobalMapExternalBuildingContext)
public:
    StringProperty Name;
    IntProperty Level;
    /// Contains an `ExternalBuildingTypeId`.
    IntProperty TypeId;
    BoolProperty IsCurrentUser, IsBroken, CanRepair;
    /// True if the outpost has produced something that the player can collect.
    BoolProperty CollectAvailable;
    /// True if the player can pay for the next level now.
    BoolProperty UpgradeAvailable;
    /// True if the outpost will lose its temporary slot soon.
    BoolProperty ShowAlarm;
    /// The running construction or repair. Set only for the player's own outposts.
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
    void ShowOwn(const UserReadGuard& user);
    void ShowForeign();
    void Show(ExternalBuildingTypeId type, int32_t level, bool isBroken);
    bool UpdateForeignSlot();
    bool IsLosingSlot(const UserReadGuard& user, const ExternalBuilding& building) const;

    Ref<ExternalSlot> _ownSlot;
    Ref<ExternalSlotNote> _foreignSlot;
    ExternalBuildingTypeId _type{};
    int32_t _buildingId = 0;  // only for the player's own outposts
    MapPosStruct _ownerPosition;
};

/// A cell of the map where the player could place an outpost.
class ExternalSlotCell : public Implements<Object, IMapObject> {
public:
    const MapPosStruct Pos;
    const bool HasBuilding;
    /// True if the player can place the outpost here. False if the cell already contains something, for example.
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
    /// Asks the player whether to use this cell.
    void OpenMenu() override;

private:
    Ref<ExternalSlotCell> _cell;
};

/// All outposts that are visible on the map. While the player chooses a place for an outpost, also shows the possible
/// cells around the base.
class GlobalMapExternalBuildingsContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapExternalBuildingsContext)
public:
    Child<ObservableSet<GlobalMapExternalBuildingContext, ExternalSlot>> Own;
    Child<ObservableSet<GlobalMapExternalBuildingContext, ExternalSlotNote>> Others;
    Child<ObservableSet<GlobalMapExternalSlotContext, ExternalSlotCell>> Cells;
    /// True if this server supports outposts.
    BoolProperty ExternalBuildingsEnable;
    BoolProperty IsPlacing;
    /// The number of outposts that the player can still place, or "" if there are none.
    StringProperty ExternalSlotsAvailableCount;
    IntProperty BrokenCount;
    /// The time until the first temporary slot ends. "" if there is none.
    StringProperty TimeToExpire;
    BoolProperty ShowAdditionalSlotWarning;

    /// Shows the outposts of these players. The list can be null.
    void ShowOthers(const List<Ref<const UserNote>>& owners);
    /// Lets the player choose a place for an outpost. `buildingId` is the id of an outpost in storage, or null for a
    /// new outpost.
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
    std::optional<Building> _buildingToPlace;
    void OnPopup(Link<IPopupState> popup);
    const Action<Link<IPopupState>> _onPopup{this, &GlobalMapExternalBuildingsContext::OnPopup};
    const Action<> _onMapUpdated{this, &GlobalMapExternalBuildingsContext::MarkAsDirty};
};

}
