#pragma once

#include "net/QuietRequest.h"
#include "screens/towers/EmitterUnitsSlotItem.h"
#include "screens/troops/commandcenter/TroopInSectorItemContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Who defends a tower.
class EmitterUnitsTabContext : public RefreshableContext {
    VANTREL_OBJECT(EmitterUnitsTabContext)
public:
    Child<ContextList<TroopInSectorItemContext>> UnitsList;
    /// Where the number of defenders is limited, their places stand below `UnitsList`, which has all of them together.
    Child<ContextList<EmitterUnitsSlotItem>> UnitsSlotsList;
    /// Stands there without any.
    StringProperty Text;
    BoolProperty IsAllianceHead;
    /// The player has troops or generals there.
    BoolProperty CanBeReturned;
    /// He may send troops of others home that are no good for defence.
    BoolProperty ReturnRightsExitance;
    /// He may choose who empties places.
    BoolProperty ShowSlotRights;

    void Set(const UserRef<Location>& tower);

    void OnSendTroops();
    void OnReturnYoursTroops();
    void OnReturnAllAttacking();
    void OnOpenReturnBackRights();
    void OnOpenSlotRights();
    void OpenCommandCenter();

protected:
    /// Others may have taken places since.
    void OnEnabled() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// As `Unit` has it.
    int64_t TargetId() const;
    void LoadLocations();
    void ShowDefenders(const UserReadGuard& user);

    UserRef<Location> _tower;
    const Ref<QuietRequest> _load = New<QuietRequest>();
};

}
