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

/// The screen for sending troops: to fight, to help allies, to return home or to hide in the bunker.
class TroopsSendingContext : public FormContext<TroopsSendingState> {
    VANTREL_OBJECT(TroopsSendingContext)
public:
    Child<TroopsInfoHeaderContext> Header;
    Child<TroopsContext> SectorTroopsInfo, BunkerTroopsInfo;
    BoolProperty BunkerTroopsVisibility;
    Child<TroopsSelectionContext> Selection;
    /// `CanSelectAll` shows the button that selects all troops. `ShowTroopsSelection` shows the button that selects the
    /// strongest possible army.
    BoolProperty CanSelectAll, ShowTroopsSelection;
    Child<TroopsBattleParametersContext> BattlesParameters;
    Child<TroopsSendingBonusContext> Bonus;
    Child<GeneralSelectContext> GeneralControl;
    Child<TroopsSendingDynamicMineContext> DynamicMineInfo;
    Child<PriorityResourcesContext> PriorityResources;
    Child<FutureAbilitiesContext> FutureAbilitiesControl;
    BoolProperty AreFutureAbilitiesAvailable;
    StringProperty TroopsTitle, ButtonText;
    BoolProperty IsAnybodyChosen;
    /// True after the troops were sent, until the screen closes.
    BoolProperty LockSendButton;
    BoolProperty IsLoading;
    /// Scrolls the list of troops to its start.
    TriggerProperty ResetVloc;
    StringProperty MissileWarningText;
    /// Says how much the mine will bring per hour if the troops occupy it.
    StringProperty SettlementText;
    BoolProperty ShowMissileComboWarning;
    /// The time until the joint attack leaves. `IsNotEnoughTime` is true if these troops would arrive too late.
    StringProperty CooperativeAttackLeftTime;
    BoolProperty IsNotEnoughTime;

    virtual void OnClickSendTroops();
    void OnTrainClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnEnabled() override;
    /// Called after the selection has changed.
    virtual void RefreshParameters(const UserReadGuard& user, const Ref<TroopsPayload>& payload,
                                   const Ref<Troops>& bunkerTroops, double consumption);

    const TroopsFilterSettings& Settings() const { return CurrentState->FilterSettings; }
    TroopsFilterCategories Category() const { return CurrentState->Filter.CategoryFilter; }
    /// Checks whether the selected troops can be sent. If not, informs the player.
    bool ValidateTroops();
    /// Executes the command. Clears the selection only after the command has succeeded, so that the player doesn't have
    /// to select the troops again after an error.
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
    TroopsBattleParametersContext::March GetMarch() const;
    void ShowHeader(const UserReadGuard& user);
    void ShowTexts(const UserReadGuard& user);
    void ShowMineIncome();
    void SetTroops(const UserReadGuard& user);
    void ShowMarch(const UserReadGuard& user, const Ref<TroopsPayload>& all, bool hasBunkerTroops, double consumption);
    void ShowForecast(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& selected);
    void SetSelection(const UserReadGuard& user, const TroopsSelectionContext::Counts& sectorTroops,
                      const TroopsSelectionContext::Counts& bunkerTroops);
    bool RemoveDeadGeneral(const UserReadGuard& user);
    void SetGeneralControl(const UserReadGuard& user);
    void RestrictMissiles();
    void Send(const Ref<TroopsDispatch>& army);
    void SendUnit(const Ref<UnitSendCmd>& cmd);
    void JoinAttack(const Ref<TroopsDispatch>& army);
    void TakeSlot(const Ref<TroopsDispatch>& army);
    void GoBack();
    /// Clears the selection after the troops were sent.
    void ForgetSelection();
    void OnSent();

    /// True if the enemies in a raid location will probably kill all of the selected troops.
    bool _isHopeless = false;
};

}
