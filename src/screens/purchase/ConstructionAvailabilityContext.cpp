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
#include "model/settings/ShopSettings.h"
#include "screens/buildings/ConstructionWorkerHelper.h"
#include "screens/forms/PurchaseStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(BusyWorkerContext, SimpleContext, nullptr, FIELD(Name), FIELD(Job))
VANTREL_TYPE(ConstructionAvailabilityContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Base.Popups.ConstructionAvailabilityContext",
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

/// Returns the jobs for which the player has to wait, because they keep all workers busy.
List<Ref<BoostState>> ConstructionAvailabilityContext::FindRunning(const UserReadGuard& user) {
    if (const auto& running = CurrentState->Running) return {running};
    const auto isFuture = [](const SceneObject& object) {
        return object.IsBuilding() && object.Type()->BuildingInfo->IsFutureBuilding();
    };
    const auto& wanted = *CurrentState->CurrentSceneObject.Get(user);
    _workerType = wanted.IsTechnology()      ? WorkerTypes::ResearchWorker
                  : wanted.IsInventoryItem() ? WorkerTypes::DestroyWorker
                                             : WorkerTypes::BuildWorker;
    _isFuture = isFuture(wanted);
    return ConstructionWorkerHelper::WorkersOf(user, *_workerType)
        .Workers()
        .Select([](const auto& worker) { return worker->SceneObject; })
        .Where([](const auto& object) { return object && object->InProgress(); })
        .OrderBy([&](const auto& object) {
            return std::pair(_isFuture && !isFuture(*object),
                             object->ConstructionInfo->LeftTime().value_or(TimeSpan::MaxValue()));
        })
        .Select([&](const auto& object) { return BoostState::For(UserRef(user, object)); });
}

/// Lists the running jobs. Closes the popup as soon as a worker is free.
void ConstructionAvailabilityContext::Refresh(const UserReadGuard& user) {
    const auto running = FindRunning(user).Where([&](const auto& job) { return job->IsRunning(user); });
    if (running.Count() == 0 || running.Count() < _busy) return ClosePopup();
    _busy = running.Count();
    Workers->Fill<BusyWorkerContext>(running, false, [&](BusyWorkerContext& row, const Ref<BoostState>& job) {
        row.Set(user, job, {this, &ConstructionAvailabilityContext::ClosePopup});
    });
    ShowWays(user);
}

/// Explains how to get a free worker: speed up a job, hire another worker or train one.
void ConstructionAvailabilityContext::ShowWays(const UserReadGuard& user) {
    if (!_workerType) {
        const bool isDragon = CurrentState->Running->Type() == BoostActionType::DragonAbility;
        Title.SetLocalizedValue(isDragon ? "popups-buildingConstruction-abilityUpgrade"
                                         : "popups-allianceCityInfo-researchIsRunning");
        return void(Recommendation.SetLocalizedValue("popups-buildingConstruction-boostAbility"));
    }
    Title.SetLocalizedValue(Format("popups-buildingConstruction-title-{0}", *_workerType));
    if (_isFuture) {
        CanActivate.Set(ConstructionWorkerHelper::GetUpgradableWorker(user) >= 0);
        BoostBtnText.SetLocalizedValue("actionPanel-teach");
        return void(Recommendation.SetLocalizedValue(CanActivate
                                                         ? "popups-buildingConstruction-convertWorkerRecommenation"
                                                         : "popups-buildingConstruction-futureBuildingAccelerate"));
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

/// Hires or trains a worker.
void ConstructionAvailabilityContext::OnBuyWorker() {
    Close(true);
    if (_isFuture) return ConstructionWorkerHelper::UpgradeWorker();
    if (_workerType != WorkerTypes::DestroyWorker) return ConstructionWorkerHelper::BuyAnyWorker(*_workerType);
    // The player can start immediately. Ask for a confirmation, because dismantling can't be undone.
    const auto item = CurrentState->CurrentSceneObject;
    ConstructionWorkerHelper::BuyAdditionalWorker(WorkerTypes::DestroyWorker, [item] {
        const auto wanted = item.Get(AppModel::ReadUserOrUseCurrent());
        if (wanted && !wanted->InProgress())
            AppViewModel::Popups()->Open(PopupType::InventoryActionConfirmationPopup,
                                         New<InventoryActionState>(wanted->Id, true));
    });
}

/// Tells the server that the player lacked workers, because it may send a suitable offer.
void ConstructionAvailabilityContext::OnClosed() {
    if (!_workerType || !Features()->PromotionOffers->Enabled) return;
    auto& triggers = *AppModel::Promotions().Triggers;
    switch (*_workerType) {
        case WorkerTypes::BuildWorker: return _isFuture ? void() : triggers.NotEnoughConstructionWorkers();
        case WorkerTypes::ResearchWorker: return triggers.OtherTechIsInProgress();
        case WorkerTypes::DestroyWorker: {
            const auto user = AppModel::ReadUserOrUseCurrent();
            const auto& workers = ConstructionWorkerHelper::WorkersOf(user, *_workerType);
            const auto all =
                workers.AvailableWorkersCount() + ConstructionWorkerHelper::GetItemsCount(user, *_workerType);
            if (all < workers.MaxCount()) triggers.OtherInventoryIsBreaking();
        }
    }
}

}
