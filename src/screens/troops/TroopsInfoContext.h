#pragma once

#include <optional>

#include "net/QuietRequest.h"
#include "screens/controls/InputControls.h"
#include "screens/generals/GeneralCardContext.h"
#include "screens/troops/TroopsContext.h"
#include "screens/troops/TroopsInfoContexts.h"
#include "screens/troops/home/AutoHideContext.h"
#include "screens/troops/sending/FutureAbilitiesContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// Troops that belong together: where they are, how strong, of which types, led by whom.
class TroopsInfoControlContext : public RefreshableContext {
    VANTREL_OBJECT(TroopsInfoControlContext)
public:
    Child<TroopsInfoHeaderContext> Header;
    BoolProperty HeaderVisibility;
    Child<TroopsContext> Troops;
    Child<TroopsInfoParametersContext> TroopsParameters;
    BoolProperty PowerParamsVisibility;
    Child<ContextList<GeneralItemContext>> Generals;
    /// Of troops of several players.
    Child<GeneralsElementsContext> GeneralsElements;
    Child<ContextList<FutureUnitAbilityContext>> SpecialAbilities;
    BoolProperty IsLoading;

    void Set(const TroopsFilterSettings& settings, const TroopsFilter& filter);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    List<Ref<UserVantrelDataGeneral>> GetGenerals(const UserReadGuard& user, const List<Ref<Unit>>& units) const;
    void ShowGenerals(const UserReadGuard& user, const List<Ref<UserVantrelDataGeneral>>& generals);
    SpecialAbilityEvent GetSpecialAbilityEvent(const UserReadGuard& user) const;
    void LoadLocations();

    TroopsFilterSettings _settings;
    const Ref<QuietRequest> _locations = New<QuietRequest>();
    std::optional<int64_t> _answered;  // the target that was asked for, whether there is such a place or not
    TroopsFilter _filter;
};

/// Troops of one place or march, with what the player can do about them.
class TroopsInfoContext : public FormContext<TroopsInfoState> {
    VANTREL_OBJECT(TroopsInfoContext)
public:
    Child<TroopsInfoControlContext> TroopsInfo;
    Child<DropDownContext> OwnerDropDown, KindIdDropDown;
    BoolProperty OwnerFilterVisibility;
    // What can be done.
    BoolProperty SendButtonVisibility, ReturnFromBunkerVisibility, ShowRecallTroopsFromSlotButton,
        ShowDynamicMinesButtons;
    /// The player can take them out of a joint attack.
    BoolProperty ShowRecallFromCoopAttack;
    /// It is the player's own share of a joint attack: more can follow.
    BoolProperty TroopsOwner;
    /// What is sent from here goes into the bunker.
    BoolProperty IsBunker;
    /// They hide, or are about to.
    BoolProperty IsBunkerOrder;
    Child<AutoHideContext> AutoHide;

    void OnClickSend();
    void OnReinforcementClick();
    void OnClickReturnFromBunker();
    void ClickReturnAllTroopsFromEmitterSlot();
    void RecallTroopsFromCoopAttackSlot();
    void OnCollectClick();
    /// The player chooses who leaves a dynamic mine.
    void OnRecallSomeClick();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<Unit> FindUnit(const UserReadGuard& user) const;
    bool IsDynamicMine(const UserReadGuard& user) const;
    void ShowActions(const UserReadGuard& user, const Ref<Unit>& unit);
    void Send(TroopsFilterCategories category, TroopsOrderId order, int64_t ownerId, int64_t targetId) const;

    const Action<> _onFilter{this, &TroopsInfoContext::MarkAsDirty};
};

}
