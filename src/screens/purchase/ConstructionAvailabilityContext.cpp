#include "screens/purchase/ConstructionAvailabilityContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpCommands.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/BaseWorkerWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/boosts/BoostState.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rules/BoostsHelper.h"
#include "screens/rules/ConstructionWorkerHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(ConstructionAvailabilityContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Base.Popups.ConstructionAvailabilityContext",
    FIELD(Title), FIELD(Name), FIELD(LeftTime), FIELD(BoostType), FIELD(BoostText), FIELD(BoostCost), FIELD(BoostCostVisibility),
    FIELD(CanActivate), FIELD(BoostBtnText), METHOD(OnBoostClick), METHOD(OnBuyWorker),
    METHOD(OnClose))

void ConstructionAvailabilityContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    for (const auto type : {WorkerTypes::BuildWorker, WorkerTypes::ResearchWorker, WorkerTypes::DestroyWorker})
        Subscriber.Enable(ConstructionWorkerHelper::WorkersOf(user, type).OnChanged);
}

/// The first to be ready of those that keep the workers busy.
Ref<SceneObject> ConstructionAvailabilityContext::FindRunning(const UserReadGuard& user) {
    const auto type = CurrentState->CurrentSceneObject.Get(user)->Type();
    if (type->IsTechnology()) {
        _workerType = WorkerTypes::ResearchWorker;
        return user.Technologies().GetTheFastestResearchingTecnology();
    }
    if (type->IsInventoryItem()) {
        _workerType = WorkerTypes::DestroyWorker;
        return user.Inventory().GetPowderingInventoryItem();
    }
    _workerType = WorkerTypes::BuildWorker;
    return user.Sector().GetBuildingsInProgress(true).FindMin(
        [](const auto& building) { return building->ConstructionInfo->LeftTime().value_or(TimeSpan::MaxValue()); });
}

void ConstructionAvailabilityContext::Refresh(const UserReadGuard& user) {
    _running = CurrentState->Running;
    if (!_running) {
        const auto object = FindRunning(user);
        if (!object) return ClosePopup();
        _runningObject.Set(user, object);
        _running = BoostState::For(_runningObject);
        Name.Set(LocalizedText::TextOf(object->Type()->Name));
    }
    const auto left = _running->IsRunning(user) ? _running->GetLeftTime(user) : std::nullopt;
    if (!left) return ClosePopup();
    LeftTime.Set(FormatHelper::GetDateTimeString(*left, DateFormatModes::ThreeValues));

    _price = _running->GetPrice(user);
    std::optional<AllianceHelpRequestTypeId> help;
    if (_workerType == WorkerTypes::BuildWorker && user.Alliance().Help().IsBuildingHelpAvailable(_runningObject.Get(user)))
        help = AllianceHelpRequestTypeId::Buildings;
    const auto type = BoostsHelper::GetBoostType(user, BoostsHelper::IsFree(_price), help, _running->GetObjectSceneLayer(user));
    BoostType.Set(static_cast<int32_t>(type));
    BoostText.Set(BoostsHelper::GetBoostButtonText(type));
    BoostCostVisibility.Set(type == BoostTypes::BoostWithCrystals && _price);
    if (_price) BoostCost.SetFormat("{0:F0}", _price->GoldMoney);
    ShowWorkers(user);
}

void ConstructionAvailabilityContext::ShowWorkers(const UserReadGuard& user) {
    if (!_workerType) {
        Title.SetLocalizedValue("popups-buildingConstruction-abilityUpgrade");
        return;
    }
    const auto& workers = ConstructionWorkerHelper::WorkersOf(user, *_workerType);
    const auto items = ConstructionWorkerHelper::GetItemsCount(user, *_workerType);
    Title.SetLocalizedValue(Format("popups-buildingConstruction-title-{0}", *_workerType));
    CanActivate.Set(workers.AvailableWorkersCount() < workers.MaxCount());
    BoostBtnText.SetLocalizedValue(items > 0 ? "controls-actionPanel-build-activateWorkerAction"
                                             : "popups-buildingConstruction-hire");
}

void ConstructionAvailabilityContext::OnBoostClick() {
    Close(true);
    const auto running = _running;
    const Action<> boost = [running] { running->Boost({}, nullptr, nullptr); };
    switch (BoostTypes{BoostType.Value()}) {
    case BoostTypes::FreeBoost: return boost();
    case BoostTypes::BoostWithItems: return BoostsHelper::OpenBoostForm(running);
    case BoostTypes::BoostWithCrystals: return MiniBankHelper::ValidatePurchase({.Price = _price, .OnOkCallback = boost});
    case BoostTypes::HelpRequest: {
        const auto id = _runningObject.Get(AppModel::ReadUserOrUseCurrent())->Id;
        New<AddSceneObjectRequestAllianceHelpCmd>(id, false, "", AllianceHelpRequestTypeId::Buildings)->Execute();
    }
    }
}

void ConstructionAvailabilityContext::OnBuyWorker() {
    Close(true);
    const bool isForAWhile = ConstructionWorkerHelper::GetAdditionalWorkers(AppModel::ReadUserOrUseCurrent(), *_workerType).Count() > 0;
    isForAWhile ? ConstructionWorkerHelper::BuyAdditionalWorker(*_workerType) : ConstructionWorkerHelper::BuyWorker(*_workerType);
}

}
