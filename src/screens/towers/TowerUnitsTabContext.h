#pragma once

#include "net/QuietRequest.h"
#include "screens/towers/TowerUnitSlotItem.h"
#include "screens/troops/commandcenter/TroopInSectorItemContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// The tab with the troops that defend a tower.
class TowerUnitsTabContext : public RefreshableContext {
    VANTREL_OBJECT(TowerUnitsTabContext)
public:
    Child<ContextList<TroopInSectorItemContext>> UnitsList;
    /// The slots with the troops of each member. Empty if the number of defenders isn't limited, because `UnitsList`
    /// then shows these troops.
    Child<ContextList<TowerUnitSlotItem>> UnitsSlotsList;
    /// The text that is shown if there are no defenders.
    StringProperty Text;
    BoolProperty IsAllianceHead;
    /// True if the player has troops or generals in the tower and can send them home.
    BoolProperty CanBeReturned;
    /// True if the player may send home all offensive troops in the tower, also those of other members.
    BoolProperty HasReturnRights;
    /// True if the player may decide which members can remove troops from slots.
    BoolProperty ShowSlotRights;

    void Set(const UserRef<Location>& tower);

    void OnSendTroops();
    void OnReturnOwnTroops();
    void OnReturnAllAttacking();
    void OnOpenReturnBackRights();
    void OnOpenSlotRights();
    void OpenCommandCenter();

protected:
    /// Loads the slots again, because other members may have taken some of them in the meantime.
    void OnEnabled() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    int64_t TowerId() const;
    /// Returns the id for sending troops to the tower. The target of a march can be a player or a location, so the ids
    /// of locations are negative there.
    int64_t TargetId() const;
    void LoadLocations();
    void ShowDefenders(const UserReadGuard& user);

    UserRef<Location> _tower;
    const Ref<QuietRequest> _load = New<QuietRequest>();
};

}
