#include "screens/controls/UpgradeObjectContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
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
#include "screens/rules/BuildingInfoHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(UpgradeObjectContext, RefreshableContext, "Assets.Mobile.ViewModel.Controls.UpgradeObjectContext",
    FIELD(UpgradeControllVisibility), FIELD(CancelVisibility), FIELD(Job), FIELD(ActionButtonText),
    FIELD(InstantActionButtonText), FIELD(ActionButtonVisibility), FIELD(IsUnlocked), METHOD(OnActionClick),
    METHOD(OnInstantClick), METHOD(OnCancelClick))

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
    ShowButtons(*building);
    Job->Set(user, building->IsUpgrading() && building->InProgress() ? BoostState::For(_building) : nullptr);
    RefreshOnNormalized(user);
    if (building->InProgress())
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

void UpgradeObjectContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& building = *_building.Get(user);
    CancelVisibility.Set(Job->IsRunning && !building.BuildingInfo->Broken && !building.Type()->BuildingInfo->CancelIsNotAllowed &&
                         ShopWrapperReadOnly::GetCancelTimeLeftSeconds(building));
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
        if (!isInstant) Do(New<RepairBuildingCmd>(_building));
        return;
    }
    const Action<> execute = [self = Ref(this), isInstant] { self->ExecuteBuying(isInstant); };
    if (CheckConstructionAvailability(_building, _slotId, isInstant, isInstant ? nullptr : execute))
        MiniBankHelper::ValidatePurchase({.Price = GetPrice(isInstant), .OnOkCallback = execute});
}

void UpgradeObjectContext::ExecuteBuying(bool isInstant) {
    if (!IsConstructing()) return void(Do(New<UpgradeBuildingCmd>(_building, isInstant)));
    if (!_slotId) throw InvalidOperationException("Cannot construct building: missing arguments");
    Do(New<BuyBuildingCmd>(_typeToBuild, *_slotId, isInstant, false,
                           _typeToBuild->BuildingInfo->IsFutureBuilding() ? SceneLayer::Future : SceneLayer::Default));
}

void UpgradeObjectContext::OnActionClick() { Buy(false); }
void UpgradeObjectContext::OnInstantClick() { Buy(true); }

void UpgradeObjectContext::OnCancelClick() {
    if (!IsConstructing() && Do(New<CancelBuyCmd>(_building))) AppViewModel::Forms()->Close();
}

}
