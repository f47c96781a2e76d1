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
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/UpgradeRobotCmd.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "screens/buildings/BuildingInfoHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/purchase/ConstructionCheck.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(UpgradeObjectContext, RefreshableContext,
    FIELD(UpgradeControlVisibility), FIELD(CancelVisibility), FIELD(Job), FIELD(ActionButtonText),
    FIELD(InstantActionButtonText), FIELD(ActionButtonVisibility), METHOD(OnActionClick),
    METHOD(OnInstantClick), METHOD(OnCancelClick))

void UpgradeObjectContext::SetSceneObjectForUpgrade(const UserRef<SceneObject>& building) {
    _building = building;
    _typeToBuild = nullptr;
    _slotId = std::nullopt;
    _robot.Reset();
    MarkAsDirtyAndResubscribe();
}

/// Until the construction starts, `_building` is the building that the shop shows for sale.
void UpgradeObjectContext::SetObjectToBuild(const Ref<const SceneObjectType>& type,
                                                     std::optional<int32_t> slotId, const UserRef<SceneObject>& robot) {
    const auto user = AppModel::ReadUser();
    _building.Set(user, user.Buying().GetBuyingObject(type));
    _typeToBuild = type;
    _slotId = slotId;
    _robot = robot;
    MarkAsDirtyAndResubscribe();
}

/// Refreshes when the shown building, its price or the buildings of the base change. If a new robot replaces an old one
/// (`_robot`), the price also depends on the type of the old robot.
void UpgradeObjectContext::Subscribe(const UserReadGuard& user) {
    const auto& building = _building.Get(user);
    if (!building) return;
    Subscriber.Enable(building->Buyable().OnChanged);
    Subscriber.Enable(user.Sector().OnBuildingsAdded);
    Subscriber.Enable(user.Sector().OnBuildingsRemoved);
    if (const auto& robot = _robot.Get(user)) Subscriber.Enable(robot->ConstructionInfo->Constructible().OnTypeChanged);
    const auto& constructible = building->ConstructionInfo->Constructible();
    Subscriber.Enable(constructible.OnConstructionStarted);
    Subscriber.Enable(constructible.OnConstructionFinished);
    Subscriber.Enable(constructible.OnTypeChanged);
}

/// Shows the buttons of the building, and its construction or upgrade while one is running. Before a construction,
/// `_building` is only the example from the shop. As soon as the new building stands on the slot, shows the new
/// building instead.
void UpgradeObjectContext::Refresh(const UserReadGuard& user) {
    if (IsConstructing() && _slotId) {
        const auto newBuilding = user.Sector().GetBuildingOnSlot(*_slotId);
        if (newBuilding && newBuilding->TypeId == _typeToBuild->Id)
            return SetSceneObjectForUpgrade(UserRef(user, newBuilding));
    }
    const auto& building = _building.Get(user);
    if (!building) return Subscriber.Unsubscribe();
    ShowButtons(*building);
    const bool isUpgradeRunning = building->IsUpgrading() && building->InProgress();
    Job->Set(user, isUpgradeRunning ? BoostState::For(_building) : nullptr);
    RefreshOnNormalized(user);
    if (building->InProgress())
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

void UpgradeObjectContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& building = *_building.Get(user);
    const bool isCancellable = !building.BuildingInfo->Broken && !building.Type()->BuildingInfo->CancelIsNotAllowed;
    CancelVisibility.Set(Job->IsRunning && isCancellable && ShopWrapper::CanStillCancel(building));
}

/// Sets the texts of the buttons, for example "Repair" for a broken building or "Upgrade" for a building that already
/// has a level. Hides the buttons while the building is under construction.
void UpgradeObjectContext::ShowButtons(const SceneObject& building) {
    const auto& type = *building.Type()->BuildingInfo;
    const bool isBroken = building.BuildingInfo->Broken;
    // The configuration lists the extractor rig as a robot. But it can be upgraded like other buildings, so don't treat
    // it as a robot here.
    const bool isRobot =
        type.DefensiveKind == DefensiveKind::Robot && building.TypeId != BuildingTypeId::BuildingIdExtractorRig;
    if (isBroken) {
        ActionButtonText.SetLocalizedValue("forms-buildingInfo-upgradeControl-repair");
    } else if (building.Level() > 0) {
        ActionButtonText.SetLocalizedValue("forms-buildingInfo-construction-upgrade");
        InstantActionButtonText.SetLocalizedValue("forms-buildingInfo-construction-instantUpgrade");
    } else {  // a new building
        if (!_robot.IsNull())
            ActionButtonText.SetLocalizedValue("forms-buildingInfo-construction-replace");
        else
            ActionButtonText.SetLocalizedValue(isRobot ? "forms-buildingInfo-construction-robots-hire"
                                                       : "forms-buildingInfo-construction-build");
        InstantActionButtonText.SetLocalizedValue("forms-buildingInfo-construction-instantBuild");
    }
    // Robots can't be upgraded, only replaced by better ones. So the button is hidden for an intact robot.
    const bool isIntactRobot = isRobot && building.IsBuilt() && !isBroken;
    ActionButtonVisibility.Set(!building.InProgress() && !isIntactRobot);
    // Hide everything if there is nothing left to do. At the highest level, `NextLevel` returns -1.
    UpgradeControlVisibility.Set(building.InProgress() || building.NextLevel() > 0 || isBroken);
}

Ref<Resources> UpgradeObjectContext::GetReplacementPrice(const UserReadGuard& user, const SceneObjectType& type,
                                                         const SceneObject& robot) {
    return user.Shop().GetPrice(type, 1, /*withDiscount=*/true) -
           user.Shop().GetPrice(*robot.Type(), robot.Level(), /*withDiscount=*/true);
}

Ref<Resources> UpgradeObjectContext::GetPrice(const UserReadGuard& user, bool isInstant) const {
    if (!_robot.IsNull()) return GetReplacementPrice(user, *_typeToBuild, *_robot.Get(user));
    const auto& building = *_building.Get(user);
    return isInstant ? user.Shop().GetInstantPrice(*building.Type(), building.NextLevel())
                     : user.Shop().GetPriceWithDiscount(*building.Type(), building.NextLevel());
}

bool UpgradeObjectContext::HasPlace() const {
    if (!IsConstructing()) return true;
    const bool needsFutureCity = _typeToBuild->BuildingInfo->IsFutureBuilding();
    if (needsFutureCity && !AppModel::ReadUser().FutureCity().FutureCityAvailable()) {
        AppViewModel::ModalPopups()->Open(PopupType::FutureCityRequirementsPopup);
        return false;
    }
    if (!_slotId) {
        ShowMessage("controls-upgradeObjectControll-warning-SlotWasnNotChosen");
        return false;
    }
    const bool isTaken = AppModel::ReadUser().Sector().GetBuildingOnSlot(*_slotId) != nullptr;
    if (isTaken) ShowMessage("controls-upgradeObjectControll-warning-SlotIsNotFree");
    return !isTaken;
}

bool UpgradeObjectContext::IsAskedByTutorial() const {
    const auto user = AppModel::ReadUser();
    const auto typeId = _building.Get(user)->TypeId;
    // Each pair contains a quest and the building that it asks for.
    for (const auto& [quest, type] : {std::pair(FluentQuestId::BuyImmortals, BuildingTypeId::BuildingIdRobot1),
                                      {FluentQuestId::Fortification1, BuildingTypeId::BuildingIdGunTurrets}}) {
        const auto state = typeId == type ? user.Quests().GetStateByPrototype(quest) : nullptr;
        if (state && state->StateId != QuestStateId::Completed) return true;
    }
    return false;
}

/// Returns a command that builds a new building of this type on the slot.
static Ref<BuyCmd> MakeBuildingCmd(const Ref<const SceneObjectType>& type, int32_t slotId, bool isInstant) {
    const auto layer = type->BuildingInfo->IsFutureBuilding() ? SceneLayer::Future : SceneLayer::Default;
    return New<BuyBuildingCmd>(type, slotId, isInstant, /*isMirrored=*/false, layer);
}

/// Starts the repair, the replacement of a robot, the construction or the upgrade. If `isInstant` is true, also
/// finishes the work immediately for gold. If the work can't start, shows the reason or offers to buy what is missing.
void UpgradeObjectContext::Begin(bool isInstant) {
    const auto user = AppModel::ReadUser();
    const auto& building = _building.Get(user);
    if (!building || building->InProgress()) return;
    if (building->BuildingInfo->Broken) {
        if (!isInstant) Do(New<RepairBuildingCmd>(_building));  // there is no instant repair
        return;
    }
    const auto price = GetPrice(user, isInstant);
    if (!_robot.IsNull()) return Buy(price, New<UpgradeRobotCmd>(_robot, _typeToBuild->Id));
    if (!HasPlace()) return;
    const auto cmd = IsConstructing() ? MakeBuildingCmd(_typeToBuild, *_slotId, isInstant)
                                      : Ref<BuyCmd>(New<UpgradeBuildingCmd>(_building, isInstant));
    const auto buy = DoLater(cmd);
    // If resources are missing, `CheckConstruction` offers to buy them. A normal construction then starts by itself. An
    // instant construction costs gold, so the player must tap the button again to start it.
    const auto onResourcesBought = isInstant ? nullptr : buy;
    if (!CheckConstruction(_building, price, isInstant, onResourcesBought)) return;
    // `ValidatePurchase` can ask the player to confirm the price. If the tutorial asks for this construction, start it
    // without this question, unless resources are missing. Instant constructions always go through `ValidatePurchase`.
    if (isInstant || !IsAskedByTutorial())
        MiniBankHelper::ValidatePurchase(
            {.Price = price,
             .OnOkCallback = buy,
             .DescriptionText = isInstant ? Localized("popup-purchaseConformation-instant") : String()});
    else if (!MiniBankHelper::TryOpenMissingResourcesPopup(price, MissingResourcesMode::VariaResourcesInfo))
        buy();
}

void UpgradeObjectContext::OnActionClick() { Begin(/*isInstant=*/false); }
void UpgradeObjectContext::OnInstantClick() { Begin(/*isInstant=*/true); }

void UpgradeObjectContext::OnCancelClick() {
    if (IsConstructing() || IsBusy) return;
    const auto cancel = DoLater(New<CancelBuyCmd>(_building), [] { AppViewModel::Forms()->Leave(); });
    vantrel::Ask(CancelQuestion(_building), UnlessTooLateToCancel(_building, cancel));
}

}
