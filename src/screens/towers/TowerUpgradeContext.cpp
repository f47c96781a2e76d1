#include "screens/towers/TowerUpgradeContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/TowerUpgradeCommands.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/purchase/MiniBankContexts.h"
#include "screens/towers/TowerStage.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TowerUpgradeContext, RefreshableContext,
    FIELD(CurrentLevel), FIELD(MaxLevel), FIELD(IsMaxLevel), FIELD(ResourcesSendings), FIELD(MaxResourcesSendings),
    FIELD(UpgradesOccupancy), FIELD(ShowUpgradeBlock), FIELD(FullResources), FIELD(CanUpgrade), FIELD(UpgradeCost),
    FIELD(FullUpgradeCost), FIELD(UpgradeTime), FIELD(Job), METHOD(OnSendResources), METHOD(OnUpgrade),
    METHOD(OnSendGoldMoney))

static bool MayContribute(const AllianceWrapper& alliance) { return alliance.HasAlliance() && !alliance.UserIsTrial(); }

static bool MayStartUpgrades(const AllianceWrapper& alliance) {
    if (!MayContribute(alliance)) return false;
    const auto rank = alliance.UserRankId();
    return rank && (*rank <= AllianceMemberRankId::Deputy ||
                    alliance.Permissions().HasPermission(AlliancePermissionType::Antigen));
}

/// Returns true if members can pay for the next level. A fortification has requirements that must be met first. The
/// tower itself has none.
static bool IsReady(const Location& tower, std::optional<TowerFortificationTypeId> fortification) {
    return !fortification || LocationWrapper::AreConditionsMet(tower, *fortification);
}

/// Returns true if an upgrade has ended since the tower was loaded. The new state must be requested from the server.
static bool IsOutdated(const UserReadGuard& user, const Location& tower) {
    const auto isOver = [now = user.Normalization().Time()](const std::optional<DateTime>& finish) {
        return finish && *finish <= now;
    };
    const auto& data = *tower.GameData->TowerData;
    const auto fortifications = data.FortificationData ? data.FortificationData->Fortifications : nullptr;
    return isOver(data.UpgradeFinishTime) ||
           (fortifications && fortifications.Any([&](const auto& each) { return isOver(each->FinishUpgradeTime); }));
}

void TowerUpgradeContext::Set(const UserRef<Location>& tower, std::optional<TowerFortificationTypeId> fortification) {
    _tower = tower;
    _fortification = fortification;
    MarkAsDirty();
}

void TowerUpgradeContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows the price of the next level of the tower or its fortification, and how much of it is paid. The members of the
/// alliance pay in equal parts, which are also called sendings.
void TowerUpgradeContext::Refresh(const UserReadGuard& user) {
    if (_tower.IsNull()) return;
    const auto& tower = *_tower.Get(user);
    const auto stage = TowerStage::Of(tower, _fortification);
    CurrentLevel.Set(stage.Level);
    MaxLevel.Set(stage.MaxLevel);
    IsMaxLevel.Set(stage.IsLast());
    ResourcesSendings.Set(stage.GivenParts);
    MaxResourcesSendings.Set(stage.Parts);
    UpgradesOccupancy.Set(static_cast<float>(stage.GivenParts) / static_cast<float>(stage.Parts));
    UpgradeTime.Set(FormatHelper::TimeLeft(stage.Time, DateFormatModes::Full));

    _priceOfPart = stage.IsLast() ? nullptr : stage.Price * (1.0 / stage.Parts);
    UpgradeCost->SetPrice(user, _priceOfPart);
    const auto fullPrice = stage.IsLast() ? nullptr : GetFullPrice(user);
    FullUpgradeCost->SetPrice(user, fullPrice);

    ShowUpgradeBlock.Set(!stage.IsLast() && IsReady(tower, _fortification) && !IsOutdated(user, tower) &&
                         MayContribute(user.Alliance()));
    FullResources.Set(!stage.IsLast() && stage.IsPaid());
    CanUpgrade.Set(FullResources && MayStartUpgrades(user.Alliance()));
    const auto upgrade = BoostState::For(_tower, _fortification);
    Job->Set(user, upgrade->IsRunning(user) ? upgrade : nullptr);
}

void TowerUpgradeContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto tower = _tower.IsNull() ? nullptr : _tower.Get(user);
    if (!tower || !IsOutdated(user, *tower)) return;
    ShowUpgradeBlock.Set(false);
    _reload->Send(New<GetOwnLocationsCmd>(List<int64_t>{tower->Id}));
}

/// Returns the price in gold for reaching the next level immediately.
Ref<Resources> TowerUpgradeContext::GetFullPrice(const UserReadGuard& user) const {
    const auto& tower = *_tower.Get(user);
    if (!_fortification) return user.Shop().GetTowerBoostUpgradePrice(tower);
    if (const auto fortification = LocationWrapper::GetFortification(tower, *_fortification))
        return user.Shop().GetTowerFortificationBoostPrice(*fortification);
    // The tower doesn't have this fortification yet, so calculate the price of its first level.
    TowerFortification newFortification;
    newFortification.TypeId = *_fortification;
    return user.Shop().GetTowerFortificationBoostPrice(newFortification);
}

/// Returns the reason why the player can't start the upgrade now (`isStart` is true) or can't give resources for it
/// (`isStart` is false). Returns "" if the player can do this. These are the rules:
/// - The tower and its fortifications can't be upgraded at the same time.
/// - Each member can give resources only a few times per day.
/// - Members can't give resources for fortifications while one of these is being upgraded.
String TowerUpgradeContext::GetRefusal(const UserReadGuard& user, bool isStart) const {
    constexpr int32_t ExperiencedLevel = 50;  // from this level on, the player can give resources more often
    const auto& tower = *_tower.Get(user);
    if (!isStart && user.Alliance().TowerUpdatesToday() >= user.Alliance().GetTowerUpdateLimit()) {
        const int32_t limit = user.Alliance().GetTowerUpdateLimit();
        return user.Experience().Level() < ExperiencedLevel
                   ? Localized("popups-emitter-lowLevelDayLimit", limit, ExperiencedLevel)
                   : Localized("popups-emitter-highLevelDayLimit", limit);
    }
    if (isStart && _fortification && user.Locations().IsTowerInProgress(tower))
        return Localized("popups-emitterFortification-emitterIsUpgrading");
    if ((isStart || _fortification) && user.Locations().IsAnyFortificationInProgress(tower))
        return Localized(_fortification ? "popups-emitterFortification-anotherFortificationIsUpgrading"
                                        : "popups-emitter-fortificationIsUpgrading");
    return "";
}

bool TowerUpgradeContext::IsRefused(bool isStart) const {
    const auto refusal = GetRefusal(AppModel::ReadUser(), isStart);
    if (refusal != "") AppViewModel::Dialogs()->OpenMessageBox(refusal);
    return refusal != "";
}

Action<> TowerUpgradeContext::MakeContribution(const Resources& resources, bool isStart) {
    const int64_t towerId = _tower.Get(AppModel::ReadUser())->Id;
    if (_fortification)
        return DoLater(New<ContributeFortificationResourcesCmd>(towerId, resources, *_fortification, isStart));
    return DoLater(New<ContributeResourcesCmd>(towerId, resources, isStart));
}

/// Pays one part of the price with the player's resources, after the player has confirmed this. If the player doesn't
/// have enough resources, first offers packs of resources for sale.
void TowerUpgradeContext::OnSendResources() {
    if (_tower.IsNull() || !_priceOfPart || FullResources || IsRefused(/*isStart=*/false)) return;
    const auto question = New<MiniBankState>();
    question->Price = _priceOfPart;
    question->Text = Localized(_fortification ? "popup-purchaseConformation-fortificationUpgradeDescription"
                                              : "popup-purchaseConformation-emitterUpgradeDescription");
    question->ButtonText = Localized("emitters-give");
    question->OnOkCallback = MakeContribution(*_priceOfPart, /*isStart=*/false);
    const Action<> ask = [question] { AppViewModel::Alerts()->Open(PopupType::PurchaseConfirmationPopup, question); };
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(_priceOfPart, MissingResourcesMode::ResourcesPacksOffers, ask))
        ask();
}

void TowerUpgradeContext::OnUpgrade() {
    if (!_tower.IsNull() && !IsRefused(/*isStart=*/true)) MakeContribution(*Resources::Empty(), /*isStart=*/true)();
}

/// Pays gold so that the tower or the fortification reaches the next level immediately.
void TowerUpgradeContext::OnSendGoldMoney() {
    if (_tower.IsNull() || IsMaxLevel) return;
    const auto price = GetFullPrice(AppModel::ReadUser());
    // Gold completes the upgrade at once. Nevertheless, the command for a fortification must also start the upgrade.
    // The command for a tower doesn't.
    const bool isStart = _fortification.has_value();
    MiniBankHelper::ValidatePurchase(
        {.Price = price, .OnOkCallback = MakeContribution(*price, isStart), .ForceConfirmGoldMoney = true});
}

}
