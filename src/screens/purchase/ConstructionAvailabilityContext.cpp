#include "screens/purchase/ConstructionAvailabilityContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/BaseWorkerWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/rules/ConstructionWorkerHelper.h"

namespace vantrel {

VANTREL_TYPE(ConstructionAvailabilityContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Base.Popups.ConstructionAvailabilityContext",
    FIELD(Title), FIELD(Name), FIELD(Job), FIELD(CanActivate), FIELD(BoostBtnText), METHOD(OnBuyWorker), METHOD(OnClose))

void ConstructionAvailabilityContext::Initialize(const UserReadGuard&) {
    Job->OnTapped = [this] { Close(true); };
}

void ConstructionAvailabilityContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    if (CurrentState->Running) CurrentState->Running->Subscribe(user, Subscriber);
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
    auto running = CurrentState->Running;
    if (!running) {
        const auto object = FindRunning(user);
        if (!object) return ClosePopup();
        running = BoostState::For(UserRef(user, object));
    }
    if (!running->IsRunning(user)) return ClosePopup();
    Name.Set(running->GetName(user));
    Job->Set(user, running);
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

void ConstructionAvailabilityContext::OnBuyWorker() {
    Close(true);
    const bool isForAWhile = ConstructionWorkerHelper::GetAdditionalWorkers(AppModel::ReadUserOrUseCurrent(), *_workerType).Count() > 0;
    isForAWhile ? ConstructionWorkerHelper::BuyAdditionalWorker(*_workerType) : ConstructionWorkerHelper::BuyWorker(*_workerType);
}

}
