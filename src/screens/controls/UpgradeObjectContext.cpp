#include "screens/controls/UpgradeObjectContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpCommands.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/BuyCommands.h"
#include "model/economy/ConstructionCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ConstructionWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rules/BoostsHelper.h"
#include "screens/rules/BuildingInfoHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(UpgradeObjectContext, RefreshableContext, "Assets.Mobile.ViewModel.Controls.UpgradeObjectContext",
    FIELD(ProgressVisibility), FIELD(UpgradeControllVisibility), FIELD(CancelVisibility), FIELD(BoostVisability),
    FIELD(FreeBoost), FIELD(BoostText), FIELD(BoostType), FIELD(BoostCost), FIELD(WorkProgress),
    FIELD(ConstructionLeftSeconds), FIELD(ActionButtonText), FIELD(InstantActionButtonText), FIELD(DurationText),
    FIELD(DurationTextVisibility), FIELD(ActionButtonVisibility), FIELD(IsUnlocked),
    METHOD(OnActionClick), METHOD(OnInstantClick), METHOD(OnCancelClick), METHOD(OnBoostClick))

void UpgradeObjectContext::SetSceneObjectForUpgrade(const UserRef<SceneObject>& building) {
    _building = building;
    _typeToBuild = nullptr;
    _slotId = std::nullopt;
    MarkAsDirtyAndResubscribe();
}

void UpgradeObjectContext::SetSceneObjectForContruct(const Ref<const SceneObjectType>& type, std::optional<int32_t> slotId) {
    const auto user = AppModel::ReadUserOrUseCurrent();
    _building.Set(user, user.Buying().GetBuyingObject(type));
    _typeToBuild = type;
    _slotId = slotId;
    MarkAsDirtyAndResubscribe();
}

void UpgradeObjectContext::Subscribe(const UserReadGuard& user) {
    const auto& building = _building.Get(user);
    if (!building) return;
    Subscriber.Enable(building->Buyable().OnChanged);
    Subscriber.Enable(user.Sector().OnBuildingsAdded);
    Subscriber.Enable(user.Sector().OnBuildingsRemoved);
    const auto& constructable = building->ConstructionInfo->Constructable();
    Subscriber.Enable(constructable.OnConstructionStarted);
    Subscriber.Enable(constructable.OnConstructionFinished);
    Subscriber.Enable(constructable.OnTypeChanged);
}

void UpgradeObjectContext::Refresh(const UserReadGuard& user) {
    if (IsConstructing() && _slotId) {
        const auto begun = user.Sector().GetBuildingOnSlot(*_slotId);
        if (begun && begun->TypeId == _typeToBuild->Id) return SetSceneObjectForUpgrade(UserRef(user, begun));
    }
    const auto& building = _building.Get(user);
    if (!building) return Subscriber.Unsubscribe();
    const auto work = WorkOn(user, *building);
    ShowButtons(*building);
    ShowWork(user, building, work);
    if (building->InProgress())
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

UpgradeObjectContext::Work UpgradeObjectContext::WorkOn(const UserReadGuard&, const SceneObject& building) {
    if (!building.IsUpgrading() || !building.HasLeftTime()) return Work::Idle;
    const auto& type = *building.Type()->BuildingInfo;
    const bool isBroken = building.BuildingInfo->Broken;
    if (type.BoostIsNotAllowed || (isBroken && !building.RepairBoostAllowed())) return Work::NonBoostable;
    const bool canCancel = !isBroken && !type.CancelIsNotAllowed && ShopWrapperReadOnly::GetCancelTimeLeftSeconds(building);
    return canCancel ? Work::Cancelable : Work::NonCancelable;
}

void UpgradeObjectContext::ShowButtons(const SceneObject& building) {
    const auto& type = *building.Type()->BuildingInfo;
    const bool isBroken = building.BuildingInfo->Broken;
    const bool isRobot = type.DefensiveKind == DefensiveKind::Robot && building.TypeId != BuildingTypeId::BuildingIdExtractorRig;
    // The first level of one that mines into a store of its own still counts as building it.
    const int32_t firstUpgrade = ConstructionWrapperReadOnly::CheckLocalStorage(building) ? 2 : 1;
    if (isBroken) {
        ActionButtonText.SetLocalizedValue("forms-buildingInfo-upgradeControl-repair");
    } else if (building.Level() >= firstUpgrade) {
        ActionButtonText.SetLocalizedValue("forms-buildingInfo-construction-upgrade");
        InstantActionButtonText.SetLocalizedValue("forms-buildingInfo-construction-instantUpgrade");
    } else {
        ActionButtonText.SetLocalizedValue(isRobot ? "forms-buildingInfo-construction-robots-hire"
                                                   : "forms-buildingInfo-construction-build");
        InstantActionButtonText.SetLocalizedValue("forms-buildingInfo-construction-instantBuild");
    }
    ActionButtonVisibility.Set(!building.InProgress() && !(isRobot && building.IsBuilt() && !isBroken));
    UpgradeControllVisibility.Set(building.InProgress() || building.NextLevel() > 0 || (isBroken && !isRobot));
    const auto& missing = building.Buyable().MissingObjects;
    IsUnlocked.Set(isBroken || ((!missing || missing.All([](const auto& required) {
                                     return required->RequiredType == RequiredType::BlackMarketPackItem;
                                 })) && BuildingInfoHelper::GetBuildingStateType(building) != BuildingStateType::LockedByUserLevel));
}

void UpgradeObjectContext::ShowWork(const UserReadGuard& user, const Ref<SceneObject>& building, Work work) {
    const bool isWorking = work != Work::Idle;
    ProgressVisibility.Set(isWorking);
    CancelVisibility.Set(work == Work::Cancelable);
    BoostVisability.Set(work == Work::Cancelable || work == Work::NonCancelable);
    const auto& construction = *building->ConstructionInfo;
    const auto left = construction.LeftTime();
    DurationTextVisibility.Set(isWorking && left && left->TotalSeconds() > 1);
    if (DurationTextVisibility)
        DurationText.Set(FormatHelper::GetDateTimeString(*left, DateFormatModes::Full, {.Colons = true}));
    else if (construction.IsStartingProgress())
        DurationText.SetLocalizedValue("forms-buildingInfo-upgradeControl-buildingWasStarted");
    if (isWorking != std::exchange(_wasInProgress, isWorking) && isWorking) {
        WorkProgress.Set(static_cast<float>(construction.Progress().value_or(0)) / 100);
        ConstructionLeftSeconds.Set(static_cast<float>(left ? left->TotalSeconds() : 0));
    }
    if (!BoostVisability) return;
    _boostCost = user.Shop().GetInstantObjectBoostPrice(building, false);
    if (!_boostCost) return;
    std::optional<AllianceHelpRequestTypeId> help;
    if (!building->BuildingInfo->Broken && user.Alliance().Help().IsBuildingHelpAvailable(building)) help = AllianceHelpRequestTypeId::Buildings;
    const auto type = BoostsHelper::GetBoostType(user, BoostsHelper::IsFree(_boostCost), help, building->Type()->GraphicsInfo->Layer);
    BoostType.Set(static_cast<int32_t>(type));
    FreeBoost.Set(type == BoostTypes::FreeBoost);
    BoostCost.SetFormat("{0:F0}", _boostCost->GoldMoney);
    BoostText.Set(BoostsHelper::GetBoostButtonText(type));
}

Ref<Resources> UpgradeObjectContext::GetPrice(bool isInstant) const {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto& building = _building.Get(user);
    const auto type = building->Type();
    return isInstant ? user.Shop().GetInstantPrice(*type, building->NextLevel())
                     : user.Shop().GetPriceWithDiscount(*type, building->NextLevel(), true);
}

bool UpgradeObjectContext::CheckConstructionAvailability(const UserRef<SceneObject>& ref, std::optional<int32_t> slotId,
                                                         bool isInstant, Action<> onOkCallback) {
    const auto refuse = [](const char* key) {
        AppViewModel::Dialogs()->OpenMessageBox(Localizer::Instance()->Localize(key));
        return false;
    };
    BuyableStatus status;
    AdditionalResources more;
    bool isNew, isSlotFree, isBegun;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto& building = *ref.Get(user);
        const auto& buyable = building.Buyable();
        status = isInstant ? buyable.StatusForInstantBuying : buyable.Status;
        more.ConstructionBlocks = buyable.MissingConstructionBlocks;
        if (buyable.MissingObjects)
            for (const auto& required : buyable.MissingObjects)
                if (required->RequiredType == RequiredType::BlackMarketPackItem && !more.Any())
                    more.SetPacks(required->TypeId, required->Count - user.BlackMarket().GetPackItemsCount(required->TypeId));
        isNew = building.Level() == 0;
        isSlotFree = slotId && !user.Sector().GetBuildingOnSlot(*slotId);
        isBegun = building.ConstructionInfo->ConstructionStartTime.has_value();
    }
    switch (status) {
        case BuyableStatus::NotEnoughResources:
            MiniBankHelper::OpenMissingResourcesPopup(GetPrice(isInstant), more, MissingResourcesMode::ResourcesPacksOffers,
                                                      nullptr, std::move(onOkCallback));
            return false;
        case BuyableStatus::RequiredObjectsMissing:
            if (!more.Any()) return refuse("controls-upgradeObjectControll-warning-MissingRequiredObject");
            MiniBankHelper::OpenMissingResourcesPopup(
                nullptr, more, MissingResourcesMode::VariaResourcesInfo,
                Localizer::Instance()->Localize("forms-formRequirement_buildingUpgrade_description"), std::move(onOkCallback));
            return false;
        case BuyableStatus::ObjectsOfSameGroupInProgress:
            if (!isBegun)
                AppViewModel::Popups()->Open(PopupType::ConstructionAvailabilityPopup, New<ConstructionAvailabilityState>(ref));
            return false;
        case BuyableStatus::ObjectsLimitReached:
            return refuse("controls-upgradeObjectControll-warning-ObjectsLimitReached");
        case BuyableStatus::ExistingObjectsOfSameTypeShouldHaveMaxLevel:
            return refuse("controls-upgradeObjectControll-warning-ExistingObjectsOfSameTypeShouldHaveMaxLevel");
        case BuyableStatus::LowUserLevel: return refuse("controls-upgradeObjectControll-warning-LowUserLevel");
        case BuyableStatus::UniversalConstractionWorkerNeeds:
            return refuse("controls-upgradeObjectControll-warning-UniversalConstractionWorkerNeeds");
        default: break;
    }
    if (!isNew) return true;
    if (!slotId) return refuse("controls-upgradeObjectControll-warning-SlotWasnNotChosen");
    return isSlotFree || refuse("controls-upgradeObjectControll-warning-SlotIsNotFree");
}

void UpgradeObjectContext::Buy(bool isInstant) {
    bool isBroken;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto& building = _building.Get(user);
        if (!building || building->InProgress()) return;
        isBroken = building->BuildingInfo->Broken;
    }
    if (isBroken) {
        if (!isInstant) New<RepairBuildingCmd>(_building)->Execute();
        return;
    }
    const Action<> execute = [self = Ref(this), isInstant] { self->ExecuteBuying(isInstant); };
    if (CheckConstructionAvailability(_building, _slotId, isInstant, isInstant ? nullptr : execute))
        MiniBankHelper::ValidatePurchase({.Price = GetPrice(isInstant), .OnOkCallback = execute});
}

template <class TCmd>
void UpgradeObjectContext::Run(const Ref<TCmd>& cmd) {
    _isRunning = true;
    const Ref self(this);
    cmd->IfCancelledOrError([self](const auto&) { self->MarkAsDirty(); })
        ->IfFinished([self](const auto&) { self->_isRunning = false; })
        ->Execute();
}

void UpgradeObjectContext::ExecuteBuying(bool isInstant) {
    if (_isRunning) return;
    if (!IsConstructing()) return Run(New<UpgradeBuildingCmd>(_building, isInstant));
    if (!_slotId) throw InvalidOperationException("Cannot construct building: missing arguments");
    Run(New<BuyBuildingCmd>(_typeToBuild, *_slotId, isInstant, false,
                            _typeToBuild->BuildingInfo->IsFutureBuilding() ? SceneLayer::Future : SceneLayer::Default));
}

void UpgradeObjectContext::OnActionClick() { Buy(false); }
void UpgradeObjectContext::OnInstantClick() { Buy(true); }

void UpgradeObjectContext::OnCancelClick() {
    if (IsConstructing() || _isRunning) return;
    New<CancelBuyCmd>(_building)->Execute();
    AppViewModel::Forms()->Close();
}

void UpgradeObjectContext::OnBoostClick() {
    if (_isRunning || !BoostVisability) return;
    const Action<> boost = [self = Ref(this)] { self->Run(New<BuyBuildingBoostCmd>(self->_building)); };
    switch (BoostTypes{BoostType.Value()}) {
        case BoostTypes::FreeBoost: return boost();
        case BoostTypes::BoostWithItems: return BoostsHelper::OpenBoostForm(_building);
        case BoostTypes::BoostWithCrystals: return MiniBankHelper::ValidatePurchase({.Price = _boostCost, .OnOkCallback = boost});
        case BoostTypes::HelpRequest: {
            const auto id = _building.Get(AppModel::ReadUserOrUseCurrent())->Id;
            Run(New<AddSceneObjectRequestAllianceHelpCmd>(id, false, "", AllianceHelpRequestTypeId::Buildings));
        }
    }
}

}
