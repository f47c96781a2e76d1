/*
 * Computes what is shown for upgrading a tower, or one fortification of it if `_fortification` is
 * set, and carries out the player's clicks. `Set` has to come first, because the refreshes and
 * clicks do nothing while `_tower` is null. `Refresh` reads the current stage, stores the price of
 * one part in `_part` and ends with `RefreshOnNormalized`, which updates the values of a running
 * upgrade. Giving resources, paying with gold and starting the upgrade all end in `Contribute`,
 * while a boost opens the form for boost items or buys the boost.
 */
#include "screens/emitters/TowerUpgradeContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/TowerCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/boosts/BoostState.h"
#include "screens/emitters/TowerStage.h"
#include "screens/purchase/MiniBankContexts.h"
#include "screens/rules/BoostsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(TowerUpgradeContext, RefreshableContext, nullptr,
    FIELD(CurrentLevel), FIELD(MaxLevel), FIELD(IsMaxLevel), FIELD(ResourcesSendings), FIELD(MaxResourcesSendings),
    FIELD(UpgradesOccupancy), FIELD(ShowUpgradeBlock), FIELD(CanUpgrade), FIELD(UpgradeCost), FIELD(FullUpgradeCost),
    FIELD(UpgradeTime), FIELD(InProgress), FIELD(StartValue), FIELD(UpgradeProgressTime), FIELD(BoostCost), FIELD(HasBoostItems),
    METHOD(OnSendResources), METHOD(OnUpgrade), METHOD(OnSendGoldMoney), METHOD(OnBoostClick))

static bool MayContribute(const AllianceWrapperReadOnly& alliance) { return alliance.HasAlliance() && !alliance.UserIsTrial(); }

// Lower rank values stand higher: a member up to `Deputy` may start upgrades without the
// permission, others need it. A member without a rank may not start any, even with the permission.
static bool MayStartUpgrades(const AllianceWrapperReadOnly& alliance) {
    if (!MayContribute(alliance)) return false;
    const auto rank = alliance.UserRankId();
    return rank && (*rank <= AllianceMemberRankId::Deputy || alliance.Permissions().HasPermission(AlliancePermissionType::Antigen));
}

// `_upgrade` is built from the same pair as the other two fields, so all three must change
// together. Otherwise the progress and the boost would belong to another upgrade than the one
// shown.
void TowerUpgradeContext::Set(const UserRef<Location>& tower, std::optional<TowerFortificationTypeId> fortification) {
    _tower = tower;
    _fortification = fortification;
    _upgrade = BoostState::For(tower, fortification);
    MarkAsDirty();
}

void TowerUpgradeContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.EnableOnNormalized(user);
}

// At the last level there is no next price, so both prices become null and the time is empty.
void TowerUpgradeContext::Refresh(const UserReadGuard& user) {
    if (_tower.IsNull()) return;
    const auto stage = TowerStage::Of(*_tower.Get(user), _fortification);
    CurrentLevel.Set(stage.Level);
    MaxLevel.Set(stage.MaxLevel);
    IsMaxLevel.Set(stage.IsLast());
    ResourcesSendings.Set(stage.GivenParts);
    MaxResourcesSendings.Set(stage.Parts);
    // The casts prevent an integer division: 3 of 4 parts give 0.75 instead of 0.
    UpgradesOccupancy.Set(static_cast<float>(stage.GivenParts) / static_cast<float>(stage.Parts));
    UpgradeTime.Set(stage.IsLast() ? String("") : FormatHelper::GetDateTimeString(stage.Time, DateFormatModes::Full));

    // The price of a single part: a stage that costs 1000 in 4 parts gives 250. It is null at the
    // last level, which also makes `OnSendResources` stop early.
    _part = stage.IsLast() ? nullptr : stage.Price * (1.0 / stage.Parts);
    UpgradeCost->Set(_part, {.Missing = MiniBankHelper::GetMissingResources(user, _part)});
    const auto fullPrice = stage.IsLast() ? nullptr : GetFullPrice(user);
    FullUpgradeCost->Set(fullPrice, {.Missing = MiniBankHelper::GetMissingResources(user, fullPrice)});

    ShowUpgradeBlock.Set(!stage.IsLast() && MayContribute(user.Alliance()));
    // Starting needs all parts to be paid and a higher right than giving, which `ShowUpgradeBlock`
    // covers.
    CanUpgrade.Set(!stage.IsLast() && stage.IsPaid() && MayStartUpgrades(user.Alliance()));
    HasBoostItems.Set(user.BlackMarket().GetItemsCount([](const BlackMarketItem& item) { return item.BoostTowerUpgradeData != nullptr; }) > 0);
    RefreshOnNormalized(user);
}

// `InProgress` is set first because the lines after it read the new value. The remaining time and
// the price are dereferenced only while the upgrade runs.
void TowerUpgradeContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (_tower.IsNull()) return;
    InProgress.Set(_upgrade->IsRunning(user));
    StartValue.Set(InProgress ? static_cast<float>(_upgrade->GetProgress(user).value_or(0)) : 0);
    UpgradeProgressTime.Set(InProgress ? FormatHelper::GetDateTimeString(*_upgrade->GetLeftTime(user), DateFormatModes::Full) : String(""));
    BoostCost.Set(InProgress ? ToInt64(_upgrade->GetPrice(user)->GoldMoney) : 0);
}

Ref<Resources> TowerUpgradeContext::GetFullPrice(const UserReadGuard& user) const {
    const auto& tower = *_tower.Get(user);
    if (!_fortification) return user.Shop().GetTowerBoostUpgradePrice(tower);
    if (const auto begun = LocationWrapperReadOnly::GetFortification(tower, *_fortification))
        return user.Shop().GetTowerFortificationBoostPrice(*begun);
    // A fortification that isn't begun has no record in the tower, so a temporary one with just
    // the type is used to ask for the price.
    TowerFortification unbegun;
    unbegun.TypeId = *_fortification;
    return user.Shop().GetTowerFortificationBoostPrice(unbegun);
}

/// What speaks against giving resources or starting the upgrade now; "" for nothing.
String TowerUpgradeContext::GetRefusal(const UserReadGuard& user, bool isStart) const {
    constexpr int32_t ExperiencedLevel = 50;
    auto& texts = *Localizer::Instance();
    const auto& tower = *_tower.Get(user);
    // The daily limit counts only for giving, so a fully paid upgrade can still be started. With a
    // limit of 10, the 11th gift is refused. A player at level 49 gets the text that mentions
    // level 50, a player at level 50 gets the other one.
    if (!isStart && user.Alliance().TowerUpdatesToday() >= user.Alliance().GetTowerUpdateLimit()) {
        const int32_t limit = user.Alliance().GetTowerUpdateLimit();
        return user.Experience().Level() < ExperiencedLevel ? texts.Localize("popups-emitter-lowLevelDayLimit", limit, ExperiencedLevel)
                                                            : texts.Localize("popups-emitter-highLevelDayLimit", limit);
    }
    // While the tower itself is being upgraded, a fortification can't be started, but resources
    // can still be given to it.
    if (isStart && _fortification && user.Locations().IsTowerInProgress(tower))
        return texts.Localize("popups-emitterFortification-emitterIsUpgrading");
    // A running fortification blocks starting anything on this tower and giving to a
    // fortification. Only giving to the tower itself remains possible.
    if ((isStart || _fortification) && user.Locations().IsAnyFortificationInProgress(tower))
        return texts.Localize(_fortification ? "popups-emitterFortification-anotherFortificationIsUpgrading"
                                             : "popups-emitter-fortificationIsUpgrading");
    return "";
}

// Opens a message box as a side effect, so call it in response to a click and after the silent
// checks.
bool TowerUpgradeContext::IsRefused(bool isStart) const {
    const auto refusal = GetRefusal(AppModel::ReadUserOrUseCurrent(), isStart);
    if (refusal != "") AppViewModel::Dialogs()->OpenMessageBox(refusal);
    return refusal != "";
}

void TowerUpgradeContext::Contribute(const Resources& resources, bool isStart) const {
    const int64_t towerId = _tower.Get(AppModel::ReadUserOrUseCurrent())->Id;
    if (_fortification)
        New<ContributeFortificationResourcesCmd>(towerId, resources, *_fortification, isStart)->BlockUi()->Execute();
    else
        New<ContributeResourcesCmd>(towerId, resources, isStart)->BlockUi()->Execute();
}

void TowerUpgradeContext::OnSendResources() {
    if (_tower.IsNull() || !_part || IsRefused(false)) return;
    // The callbacks hold their own reference to the part, so the player pays the amount that was
    // asked about even if a refresh replaces `_part` meanwhile.
    const Action<> ask = [self = Ref(this), part = _part] {
        const auto question = New<MiniBankState>();
        question->Price = part;
        question->Text = Localizer::Instance()->Localize(self->_fortification ? "popup-purchaseConformation-fortificationUpgradeDescription"
                                                                              : "popup-purchaseConformation-emitterUpgradeDescription");
        question->ButtonText = Localizer::Instance()->Localize("emitters-give");
        question->OnOkCallback = [self, part] { self->Contribute(*part, false); };
        AppViewModel::Alerts()->Open(PopupType::PurchaseConfirmationPopup, question);
    };
    // If the popup for missing resources opens, it receives `ask` to continue with. Otherwise the
    // question is asked directly.
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(_part, MissingResourcesMode::ResourcesPacksOffers, ask)) ask();
}

void TowerUpgradeContext::OnUpgrade() {
    // The parts are already paid at this point, so the command carries no resources and only the
    // start flag.
    if (!_tower.IsNull() && !IsRefused(true)) Contribute(*Resources::Empty(), true);
}

void TowerUpgradeContext::OnSendGoldMoney() {
    if (_tower.IsNull() || IsMaxLevel) return;
    const auto price = GetFullPrice(AppModel::ReadUserOrUseCurrent());
    // Paying the full price for a fortification also starts it. For the tower itself it only gives
    // the resources, and the start remains a separate click on `OnUpgrade`.
    MiniBankHelper::ValidatePurchase(
        {.Price = price,
         .OnOkCallback = [self = Ref(this), price] { self->Contribute(*price, self->_fortification.has_value()); },
         .ForceConfirmGoldMoney = true});
}

void TowerUpgradeContext::OnBoostClick() {
    if (!InProgress) return;
    // Boost items that the player owns take precedence over paying gold.
    if (HasBoostItems) return BoostsHelper::OpenBoostForm(_upgrade);
    Buy(Resources::FromGoldMoney(static_cast<double>(BoostCost.Value())), _upgrade->Boost());
}

}
