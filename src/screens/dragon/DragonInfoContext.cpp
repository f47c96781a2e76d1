#include "screens/dragon/DragonInfoContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/heroes/AbilityCommands.h"
#include "model/heroes/DragonCommands.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/dragon/DragonHelpers.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(DragonInfoTabContext, RefreshableContext,
    FIELD(Name), FIELD(DragonIsActive), FIELD(Abilities), FIELD(LeftTime), FIELD(UserDragonResources), FIELD(Price),
    METHOD(OnChangeName), METHOD(OnSelectAbilities), METHOD(OnActivateDragon))
VANTREL_TYPE(ChangeDragonNamePopupContext, PopupContextRefreshableBase,
    FIELD(NewName), FIELD(Price), METHOD(OnRename), METHOD(ClosePopup))
VANTREL_TYPE(DragonInfoContext, FormContextBase,
    FIELD(Tabs), FIELD(AnimationContext), FIELD(CanActivateDragon), FIELD(HasEnergyForBattle),
    FIELD(CanResearchAbilityNow))

void DragonInfoTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Dragon().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows the dragon's gems and points, the selected abilities and the price for activating them. Slots that the player
/// hasn't unlocked yet are shown as locked.
void DragonInfoTabContext::Refresh(const UserReadGuard& user) {
    const auto& dragon = user.Dragon();
    const auto& data = dragon.Data();
    Name.Set(String::IsNullOrEmpty(data.DragonName) ? String("") : data.DragonName);
    UserDragonResources->Set(data.Resources, {.Points = data.DragonPoints, .ShowsEmpty = true});

    auto chosen = dragon.SelectedAbilities();
    if (!chosen) chosen = List<int32_t>::New();
    const auto price = dragon.GetActivationPrice(chosen);
    Price->Set(price, {.Missing = data.Resources ? price->Clone()->Subtract(*data.Resources) : nullptr});
    RefreshOnNormalized(user);

    chosen.Sort(
        [&](int32_t a, int32_t b) { return DragonHelpers::ActivationSelectionDragonAbilitiesComparer(user, a, b); });
    const bool isLimited = Features()->Dragon->ActiveAbilitiesLimitEnabled;
    // `MaxActiveAbilitiesCount` is the number of all slots for abilities. `MaxActiveAbilities` is the number of slots
    // that the player has unlocked.
    auto slots = std::vector<DragonBonusListItemContext::State>(
        static_cast<size_t>(isLimited ? Features()->Dragon->MaxActiveAbilitiesCount : chosen.Count()));
    for (int32_t i = 0; i < static_cast<int32_t>(slots.size()); ++i) {
        auto& slot = slots[static_cast<size_t>(i)];
        slot.IsLocked = isLimited && i >= data.MaxActiveAbilities;
        slot.TypeId = i < chosen.Count() ? chosen[i] : 0;
        // If an ability is improved while the dragon is active, the new level has an effect only from the next
        // activation on. So show the old level.
        const int32_t levelAtActivation =
            slot.TypeId ? data.SelectedAbilitiesLevelById.GetValueOrDefault(slot.TypeId) : 0;
        if (DragonIsActive && levelAtActivation > 0) slot.Level = levelAtActivation;
    }
    Abilities->Set(user, slots);
}

void DragonInfoTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (DragonIsActive.Set(user.Dragon().IsActive())) MarkAsDirty();
    const auto remainingTime = DragonIsActive ? *user.Dragon().Data().ActivationFinishTime - user.Normalization().Time()
                                              : TimeSpan::FromHours(Features()->Dragon->AbilityExpirationTimeInHours);
    LeftTime.Set(FormatHelper::GetDateTimeString(remainingTime, DateFormatModes::ThreeValues));
}

void DragonInfoTabContext::OnChangeName() { AppViewModel::Popups()->Open(PopupType::ChangeDragonNamePopup); }
void DragonInfoTabContext::OnSelectAbilities() { DragonHelpers::OpenSelectAbilitiesForm(); }

/// Activates the dragon's selected abilities. If none are selected or the player can't pay for them, offers to select
/// others. If resources would be lost, asks for a confirmation for each resource. After each confirmation, adds the
/// resource to `accepted` and calls this function again. Also asks for a confirmation if a slot for abilities is empty.
void DragonInfoTabContext::Activate(const List<ResourceTypeId>& accepted) {
    const auto activate = New<ActivateAbilitiesCmd>()->BlockUi();
    const auto user = AppModel::ReadUser();
    const auto& dragon = user.Dragon();
    const auto chosen = dragon.SelectedAbilities();
    if (!chosen || chosen.Count() == 0)
        return Ask(Localized("popup-dragonInfo-noSelectedAbilities"), &DragonHelpers::OpenSelectAbilitiesForm);
    if (!dragon.IsEnough(*dragon.GetActivationPrice(chosen)))
        return Ask(Localized("popup-dragonInfo-notEnoughDragonResources"), &DragonHelpers::OpenSelectAbilitiesForm);

    const auto abilities =
        dragon.Data().Abilities.Where([&](const auto& ability) { return chosen.Contains(ability->TypeId); });
    for (const auto& lost : DragonHelpers::CheckStoreCapacity(user, abilities)) {
        const auto type = lost.Type;
        if (accepted && accepted.Contains(type)) continue;
        return vantrel::Ask(Warning(Localized("forms-dragonInfo-resource-loss", lost.Message, lost.BuildingName)),
                            [self = Ref(this), accepted, type] {
                                auto nowAccepted = accepted ? accepted.ToList() : List<ResourceTypeId>::New();
                                nowAccepted.Add(type);
                                self->Activate(nowAccepted);
                            });
    }
    if (Features()->Dragon->ActiveAbilitiesLimitEnabled && chosen.Count() != dragon.Data().MaxActiveAbilities)
        return Ask(Localized("popup-dragonInfo-emptySlotWarning"), activate);
    Do(activate);
}

void ChangeDragonNamePopupContext::Initialize(const UserReadGuard& user) {
    if (!String::IsNullOrEmpty(user.Dragon().Data().DragonName)) NewName.Set(user.Dragon().Data().DragonName);
}

void ChangeDragonNamePopupContext::Refresh(const UserReadGuard& user) {
    Price.Set(user.Dragon().Data().RenameCount > 0 ? ToInt32(Features()->Dragon->RenamePrice) : 0);
}

void ChangeDragonNamePopupContext::OnRename() {
    const auto name = NewName.Value().Trim();
    if (String::IsNullOrEmpty(name)) return;
    // If the name is the same as before, there is nothing to pay.
    if (name == AppModel::ReadUser().Dragon().Data().DragonName) return ClosePopup();
    Buy(Resources::FromGoldMoney(Price), New<DragonRenameCmd>(name)->BlockUi(),
        {this, &ChangeDragonNamePopupContext::ClosePopup});
}

void DragonInfoContext::Initialize(const UserReadGuard&) {
    const auto type = StaticData::GetObjectType(BuildingTypeId::BuildingIdDragon);
    if (type) TitleText.Set(LocalizedText::TextOf(type->Name));
    Tabs->OnTabIndexChange.Subscribe([this] { OnTabChanged(); });
}

void DragonInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Dragon().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

void DragonInfoContext::Refresh(const UserReadGuard& user) {
    const bool isOpenedAgain = _shown != TabNavigation;
    _shown = TabNavigation;
    if (isOpenedAgain || Tabs->Index() < 0) Tabs->SetTab(TabNavigation ? TabNavigation->CurrentIndex() : 0);
    RefreshOnNormalized(user);
}

void DragonInfoContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& dragon = user.Dragon();
    CanActivateDragon.Set(!dragon.IsActive() && !dragon.SelectedAbilities().IsNullOrEmpty());
    HasEnergyForBattle.Set(dragon.HasBattle());
    CanResearchAbilityNow.Set(dragon.CanResearchAbilityNow());
    Battle->CheckRefreshing(user);
}

/// Remembers the open tab and shows its help text. The tab `Info` shows the dragon. Its animation depends on whether
/// the dragon is active.
void DragonInfoContext::OnTabChanged() {
    const DragonTab tab{Tabs->Index()};
    if (tab < DragonTab::Info) return;  // no tab is selected yet
    if (TabNavigation) TabNavigation->SetCurrentIndex(Tabs->Index());
    switch (tab) {
    case DragonTab::Info: HelpText.SetLocalizedValue("forms-dragonInfo-infoTabHelp"); break;
    case DragonTab::Battle: HelpText.SetLocalizedValue("forms-dragonInfo-battleTabHelp"); break;
    default: HelpText.SetLocalizedValue("forms-dragonInfo-treeTabHelp"); break;
    }
    if (tab == DragonTab::Info) AnimationContext->SetDragonAnimationState(AppModel::ReadUser());
}

}
