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

/// Shows a group of troops: their location, power, types and generals.
class TroopsInfoControlContext : public RefreshableContext {
    VANTREL_OBJECT(TroopsInfoControlContext)
public:
    Child<TroopsInfoHeaderContext> Header;
    BoolProperty HeaderVisibility;
    Child<TroopsContext> Troops;
    Child<TroopsInfoParametersContext> TroopsParameters;
    BoolProperty PowerParamsVisibility;
    Child<ContextList<GeneralItemContext>> Generals;
    /// The number of generals with each element: rock, paper or scissors. Empty if all troops belong to one player.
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
    TroopsPower GetBonuses(const UserReadGuard& user, const List<Ref<UserVantrelDataGeneral>>& generals) const;
    void ShowAbilities(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops);
    SpecialAbilityEvent GetSpecialAbilityEvent(const UserReadGuard& user) const;
    void LoadLocations();

    TroopsFilterSettings _settings;
    const Ref<QuietRequest> _locations = New<QuietRequest>();
    /// The last target for which the server has answered `LoadLocations`. The function doesn't send another request for
    /// this target.
    std::optional<int64_t> _answeredTarget;
    TroopsFilter _filter;
};

/// The screen with the troops in one location or march, and the actions that the player can take.
class TroopsInfoContext : public FormContext<TroopsInfoState> {
    VANTREL_OBJECT(TroopsInfoContext)
public:
    Child<TroopsInfoControlContext> TroopsInfo;
    Child<DropDownContext> OwnerDropDown, KindIdDropDown;
    BoolProperty OwnerFilterVisibility;
    // Each of these properties is true if its button is visible.
    BoolProperty SendButtonVisibility, ReturnFromBunkerVisibility, ShowRecallTroopsFromSlotButton,
        ShowDynamicMinesButtons;
    /// True if the player can take the troops out of a joint attack.
    BoolProperty ShowRecallFromCoopAttack;
    /// True if these are the player's own troops and they wait for a joint attack. `OnReinforcementClick` then lets the
    /// player send more.
    BoolProperty TroopsOwner;
    /// True if the screen shows the troops in the bunker. `OnClickSend` then lets the player hide more troops there.
    BoolProperty IsBunker;
    /// True if the troops are in the bunker or on their way into it. The screen then also shows `AutoHide`.
    BoolProperty IsBunkerOrder;
    Child<AutoHideContext> AutoHide;

    void OnClickSend();
    void OnReinforcementClick();
    void OnClickReturnFromBunker();
    void ClickReturnAllTroopsFromTowerSlot();
    void RecallTroopsFromCoopAttackSlot();
    void OnCollectClick();
    /// Lets the player select the troops that leave a dynamic mine.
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
