#include "screens/dragon/DragonAbilitiesSelectContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/heroes/AbilityCommands.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/dragon/DragonHelpers.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(DragonAbilitiesSelectContext, FormContextBase,
    FIELD(SelectedAbilitiesCount), FIELD(MaxAbilitiesCount), FIELD(SimpleAbilities), FIELD(VipAbilities),
    FIELD(ShowSimpleAbilities), FIELD(ShowVipAbilities), METHOD(OnSaveChanges), METHOD(OnShowSimpleAbilities),
    METHOD(OnShowVipAbilities))

static bool IsChosen(const Ref<Context>& item) { return item.Cast<DragonBonusSelectionListItemContext>()->IsSelected; }

void DragonAbilitiesSelectContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-dragonAbilitiesSelectionForm-title");
    HelpText.SetLocalizedValue("forms-dragonAbilitiesSelectionForm-help");
}

/// When the screen opens, lists the abilities and marks those that are currently selected. Later refreshes keep the
/// player's changes and only update the number of selected abilities.
void DragonAbilitiesSelectContext::Refresh(const UserReadGuard& user) {
    if (NotEmptyState()->ResetSelection) {
        NotEmptyState()->ResetSelection = false;
        auto abilities = user.Dragon().GetActivatableAbilities(/*checkIfHidden=*/true);
        abilities.Sort(&DragonHelpers::DragonAbilitiesComparer);
        const auto chosen = user.Dragon().SelectedAbilities();
        const auto fillList = [&](ContextList<Item>& list, bool isVipList, const Action<const Ref<Item>&>& onSelect) {
            const auto shown = abilities.Where([&](const auto& ability) {
                return (ability->AbilityType()->GroupId == AbilityGroupId::Vip) == isVipList;
            });
            list.template Fill<Item>(shown, [&](Item& item, const Ref<Ability>& ability) {
                item.Set(user, {.TypeId = ability->TypeId});
                item.IsSelected.Set(chosen && chosen.Contains(ability->TypeId));
                item.IsLocked.Set(false);
                item.OnSelect = onSelect;
            });
        };
        fillList(*SimpleAbilities, /*isVipList=*/false, {this, &DragonAbilitiesSelectContext::OnSimpleSelect});
        fillList(*VipAbilities, /*isVipList=*/true, {this, &DragonAbilitiesSelectContext::OnVipSelect});
    }
    ShowCounts(user);
}

/// Shows how many abilities are selected. If the limit is reached, locks the abilities that aren't selected.
void DragonAbilitiesSelectContext::ShowCounts(const UserReadGuard& user) {
    const int32_t vipCount = VipAbilities->GetContexts().Count(&IsChosen);
    const int32_t selectedCount = vipCount + SimpleAbilities->GetContexts().Count(&IsChosen);
    const bool isLimited = Features()->Dragon->ActiveAbilitiesLimitEnabled;
    const int32_t limit = user.Dragon().Data().MaxActiveAbilities;
    SelectedAbilitiesCount.Set(selectedCount);
    MaxAbilitiesCount.Set(isLimited ? limit : 0);
    if (!isLimited) return;
    const auto lockOthers = [&](const ContextList<Item>& list) {
        for (const auto& item : list.GetContexts())
            item.Cast<Item>()->IsLocked.Set(!IsChosen(item) && selectedCount >= limit);
    };
    lockOthers(*SimpleAbilities);
    // Only one VIP ability can be selected at a time. If one is selected, a tap on another VIP ability replaces it. The
    // number of selected abilities then stays the same, so don't lock the VIP abilities in this case.
    if (vipCount == 0) lockOthers(*VipAbilities);
}

void DragonAbilitiesSelectContext::OnSimpleSelect(const Ref<Item>& item) {
    if (!item->IsLocked) item->IsSelected.Set(!item->IsSelected);
    ShowCounts(AppModel::ReadUser());
}

void DragonAbilitiesSelectContext::OnVipSelect(const Ref<Item>& item) {
    if (item->IsSelected) {
        item->IsSelected.Set(false);
    } else if (!item->IsLocked) {
        for (const auto& other : VipAbilities->GetContexts()) other.Cast<Item>()->IsSelected.Set(other == item);
    }
    ShowCounts(AppModel::ReadUser());
}

void DragonAbilitiesSelectContext::OnSaveChanges() {
    auto ids = List<int32_t>::New();
    for (const auto& list : {SimpleAbilities->GetContexts(), VipAbilities->GetContexts()})
        for (const auto& item : list.Where(&IsChosen)) ids.Add(item.Cast<Item>()->AbilityId);
    if (ids.Count() == 0) return ShowMessage("popup-dragonAbilitiesSelection-noSelectedAbilities");
    Do(New<SaveAbilitiesCmd>(ids), [] { AppViewModel::Forms()->OpenPrevious(); });
}

}
