#include "screens/purchase/ConstructionAvailabilityContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/player/BaseWorkerWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/TriggerManager.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/buildings/ConstructionWorkerHelper.h"
#include "screens/forms/PurchaseStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(BusyWorkerContext, Context, FIELD(Name), FIELD(Job))
VANTREL_TYPE(ConstructionAvailabilityContext, PopupContextRefreshableBase,
    FIELD(Title), FIELD(Recommendation), FIELD(Workers), FIELD(CanActivate), FIELD(BoostBtnText), METHOD(OnBuyWorker),
    METHOD(OnClose))

void BusyWorkerContext::Set(const UserReadGuard& user, const Ref<BoostState>& job, const Action<>& onTapped) {
    Name.Set(job->GetName(user));
    Job->OnTapped = onTapped;
    Job->Set(user, job);
}

void ConstructionAvailabilityContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    if (CurrentState->Running) CurrentState->Running->Subscribe(user, Subscriber);
    for (const auto type : {WorkerTypes::BuildWorker, WorkerTypes::ResearchWorker, WorkerTypes::DestroyWorker})
        Subscriber.Enable(ConstructionWorkerHelper::WorkersOf(user, type).OnChanged);
}

/// Returns true for buildings in the city of the future. They need specially trained workers.
static bool IsFutureBuilding(const SceneObject& object) {
    return object.IsBuilding() && object.Type()->BuildingInfo->IsFutureBuilding();
}

/// The popup opens because the player wants to start a new job, but all workers are busy. Finds out which type of
/// worker the new job needs. A job of the dragon or of the alliance's city needs no worker, and only waits for the
/// running one.
void ConstructionAvailabilityContext::SetNeededWorker(const UserReadGuard& user) {
    const bool needsNoWorker = CurrentState->Running != nullptr;
    if (needsNoWorker) return;
    const auto& wanted = *CurrentState->CurrentSceneObject.Get(user);
    _workerType = WorkerTypes::BuildWorker;
    if (wanted.IsTechnology()) _workerType = WorkerTypes::ResearchWorker;
    if (wanted.IsInventoryItem()) _workerType = WorkerTypes::DestroyWorker;
    _isFuture = IsFutureBuilding(wanted);
}

/// Returns the running jobs that prevent the player from starting a new job. The player can speed them up.
List<Ref<BoostState>> ConstructionAvailabilityContext::FindRunning(const UserReadGuard& user) const {
    // Jobs of the dragon and of the alliance's city need no worker. The new job only waits for the running one.
    if (const auto& running = CurrentState->Running) return {running};
    // The job that ends first comes first. But only trained workers can build in the city of the future. If the player
    // wants to build there, the jobs in that city come before all others, because trained workers do them.
    const auto getOrder = [&](const auto& object) {
        const bool isByUntrainedWorker = _isFuture && !IsFutureBuilding(*object);
        return std::pair(isByUntrainedWorker, object->ConstructionInfo->LeftTime().value_or(TimeSpan::MaxValue()));
    };
    // With the double queue, upgrades and new technologies have separate queues. So list only the jobs in the queue
    // that the wanted technology must wait for.
    const auto& wanted = *CurrentState->CurrentSceneObject.Get(user);
    const bool hasDoubleQueue = wanted.IsTechnology() && Features()->Technology->TechnologyDoubleQueueEnabled;
    const auto isInQueue = [&](const auto& object) {
        return object && object->InProgress() &&
               (!hasDoubleQueue || (object->Level() > 0) == (wanted.Level() > 0));
    };
    return ConstructionWorkerHelper::WorkersOf(user, *_workerType)
        .Workers()
        .Select([](const auto& worker) { return worker->SceneObject; })
        .Where(isInQueue)
        .OrderBy(getOrder)
        .Select([&](const auto& object) { return BoostState::For(UserRef(user, object)); });
}

/// Lists the running jobs that prevent the player from starting a new job. Closes the popup when one of them has ended,
/// because its worker is free then.
void ConstructionAvailabilityContext::Refresh(const UserReadGuard& user) {
    SetNeededWorker(user);
    // `CurrentState->Running` can have ended since the popup was opened, so check each job again.
    const auto jobs = FindRunning(user).Where([&](const auto& job) { return job->IsRunning(user); });
    if (jobs.Count() == 0 || jobs.Count() < _busyWorkers) return ClosePopup();
    _busyWorkers = jobs.Count();
    Workers->Fill<BusyWorkerContext>(jobs, [&](BusyWorkerContext& row, const Ref<BoostState>& job) {
        row.Set(user, job, {this, &ConstructionAvailabilityContext::ClosePopup});
    });
    ShowWays(user);
}

/// Explains how the player can start the new job sooner, although all workers are busy: speed up a running job, hire
/// another worker, or train a worker for the city of the future.
void ConstructionAvailabilityContext::ShowWays(const UserReadGuard& user) {
    // If `_workerType` is empty, the job belongs to the dragon or to the alliance's city. Such a job needs no worker,
    // so the player can only speed it up.
    if (!_workerType) {
        const bool isDragon = CurrentState->Running->Type() == BoostActionType::DragonAbility;
        Title.SetLocalizedValue(isDragon ? "popups-buildingConstruction-abilityUpgrade"
                                         : "popups-allianceCityInfo-researchIsRunning");
        Recommendation.SetLocalizedValue("popups-buildingConstruction-boostAbility");
        return;
    }
    Title.SetLocalizedValue(Format("popups-buildingConstruction-title-{0}", *_workerType));
    if (_isFuture) {
        const bool hasTrainableWorker = ConstructionWorkerHelper::GetUpgradableWorker(user) >= 0;
        CanActivate.Set(hasTrainableWorker);
        BoostBtnText.SetLocalizedValue("actionPanel-teach");
        Recommendation.SetLocalizedValue(hasTrainableWorker
                                             ? "popups-buildingConstruction-convertWorkerRecommenation"
                                             : "popups-buildingConstruction-futureBuildingAccelerate");
        return;
    }
    const auto items = ConstructionWorkerHelper::GetItemsCount(user, *_workerType);
    CanActivate.Set(ConstructionWorkerHelper::CanHire(user, *_workerType));
    if (items > 0)
        BoostBtnText.SetLocalizedValue("popups-buildingConstruction-activate", items);
    else
        BoostBtnText.SetLocalizedValue("popups-buildingConstruction-hire");
    Recommendation.SetLocalizedValue(CanActivate
                                         ? Format("popups-buildingConstruction-accelerateOrBuy-{0}", *_workerType)
                                         : String("popups-buildingConstruction-accelerate"));
}

/// Hires another worker, or trains a worker for the city of the future.
void ConstructionAvailabilityContext::OnBuyWorker() {
    CloseImmediately();
    if (_isFuture) return ConstructionWorkerHelper::UpgradeWorker();
    if (_workerType != WorkerTypes::DestroyWorker) return ConstructionWorkerHelper::BuyAnyWorker(*_workerType);
    // The new worker can turn the item into dust immediately. The player can't undo this, so ask for a confirmation
    // first.
    const auto item = CurrentState->CurrentSceneObject;
    ConstructionWorkerHelper::BuyAdditionalWorker(WorkerTypes::DestroyWorker, [item] {
        const auto wanted = item.Get(AppModel::ReadUser());
        if (wanted && !wanted->InProgress())
            AppViewModel::Popups()->Open(New<InventoryActionState>(wanted->Id, /*isDismantling=*/true));
    });
}

/// Tells the server that the player had no free worker. The server may then offer the player an item for hiring one.
void ConstructionAvailabilityContext::OnClosed() {
    if (!_workerType || !Features()->PromotionOffers->Enabled) return;
    auto& triggers = *AppModel::Promotions().Triggers;
    switch (*_workerType) {
    case WorkerTypes::BuildWorker:
        if (!_isFuture) triggers.NotEnoughConstructionWorkers();
        return;
    case WorkerTypes::ResearchWorker: return triggers.OtherTechIsInProgress();
    case WorkerTypes::DestroyWorker: {
        // The player can use only a limited number of workers, and may already own items for hiring the missing
        // ones. Then an offer would be useless, so don't ask for one.
        const auto user = AppModel::ReadUser();
        const auto& workers = ConstructionWorkerHelper::WorkersOf(user, *_workerType);
        const auto workersAndItems =
            workers.AvailableWorkersCount() + ConstructionWorkerHelper::GetItemsCount(user, *_workerType);
        if (workersAndItems < workers.MaxCount()) triggers.OtherInventoryIsBreaking();
    }
    }
}

}
