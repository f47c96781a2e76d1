#pragma once

#include "screens/troops/TroopsContext.h"
#include "screens/troops/TroopsInfoContexts.h"
#include "screens/troops/sending/BattleParametersContext.h"
#include "screens/troops/sending/FutureAbilitiesContext.h"
#include "screens/troops/sending/GeneralSelectContext.h"
#include "screens/troops/sending/PriorityResourcesContext.h"
#include "screens/troops/sending/SendingBonusContext.h"
#include "screens/troops/sending/SendingMineContext.h"
#include "screens/troops/sending/SendingRules.h"
#include "screens/troops/sending/TroopsSelectionContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

class TroopsDispatch;
class UnitSendCmd;

/// Sends troops: to fight, to help, home or into the bunker.
class TroopsSendingContext : public FormContext<TroopsSendingState> {
    VANTREL_OBJECT(TroopsSendingContext)
public:
    Child<TroopsInfoHeaderContext> Header;
    Child<TroopsContext> SectorTroopsInfo, BunkerTroopsInfo;
    BoolProperty BunkerTroopsVisibility;
    Child<TroopsSelectionContext> Selection;
    /// Whether all may be chosen at once, or as many as can go.
    BoolProperty CanSelectAll, ShowTroopsSelection;
    Child<TroopsBattlePrametersContext> BattlesParameters;
    Child<TroopsSendingBonusContext> Bonus;
    Child<GeneralSelectContext> GeneralControl;
    Child<TroopsSendingDynamicMineContext> DynamicMineInfo;
    Child<PriorityResourcesContext> PriorityResources;
    Child<FutureAbilitiesContext> FutureAbilitiesControl;
    BoolProperty AreFutureAbilitiesAvailable;
    StringProperty TroopsTitle, ButtonText;
    BoolProperty IsAnybodyChosen;
    /// They are on their way.
    BoolProperty LockSendButton;
    BoolProperty IsLoading;
    /// The list starts anew.
    TriggerProperty ResetVloc;
    StringProperty MissileWarningText;
    /// What the mine brings that the troops are to hold.
    StringProperty SettlementText;
    BoolProperty ShowMissileComboWarning;
    /// Until a joint attack leaves, and that these troops won't be there by then.
    StringProperty CooperativeAttackLeftTime;
    BoolProperty IsNotEnoughTime;

    virtual void OnClickSendTroops();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnEnabled() override;
    /// The selection is another one.
    virtual void RefreshParameters(const UserReadGuard& user, const Ref<TroopsPayload>& payload,
                                   const Ref<Troops>& bunkerTroops, double consumption);

    const TroopsFilterSettings& Settings() const { return CurrentState->FilterSettings; }
    TroopsFilterCategories Category() const { return CurrentState->Filter.CategoryFilter; }
    /// Nothing keeps the chosen troops at home. Otherwise the player was told.
    bool ValidateTroops();
    /// The selection stays as it is until the server has answered.
    template <class TCmd>
    void Execute(const Ref<TCmd>& cmd, const OnOk<TCmd>& onOk) {
        Do(cmd->Follow(CmdEvent::Finished, {this, &TroopsSendingContext::MarkAsDirty}),
           [self = Ref(this), handler = CmdNotifier::Handler(onOk)](const Ref<TCmd>& done) {
               self->ForgetSelection();
               handler(done);
           });
    }

private:
    bool IsBunker() const;
    bool IsOwn() const;
    SendingRules Rules(const UserReadGuard& user) const { return {user, *CurrentState}; }
    TroopsBattlePrametersContext::March GetMarch() const;
    void SetTroops(const UserReadGuard& user);
    void SetGeneralControl(const UserReadGuard& user);
    void RestrictMissiles();
    void Send(const Ref<TroopsDispatch>& army);
    void SendUnit(const Ref<UnitSendCmd>& cmd);
    void JoinAttack(const Ref<TroopsDispatch>& army);
    void TakeSlot(const Ref<TroopsDispatch>& army);
    void GoBack();
    /// They are on their way.
    void ForgetSelection();
    void OnSent();
};

}
