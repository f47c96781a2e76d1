#include "model/player/BaseWorkerWrapper.h"

#include "base/Exception.h"
#include "core/LogManager.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticConstructionData.h"
#include "model/config/StaticData.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

static constinit Logger Log("BaseWorkerWrapper");

/// Limits the number of workers. A larger number is a mistake of the server, and would use too much memory.
static constexpr int32_t MostWorkers = 500;

bool WorkerInfo::IsWorkerInProgress() const {
    return SceneObject && SceneObject->ConstructionInfo && SceneObject->ConstructionInfo->IsInProgress();
}

/// Sets all members. `workObject` is the object on which the worker works. `price` is the price to upgrade this worker,
/// or to hire a new one. `isUpgraded` is true if the player has upgraded this worker. `until` is the time when a
/// temporary worker leaves. `expired` is true if the work was started by a temporary worker who has left since. The
/// work then continues without a worker.
void WorkerInfo::SetState(WorkerState state, Ref<vantrel::SceneObject> workObject, Ref<const Resources> price,
                          bool isUpgraded, std::optional<DateTime> until, bool expired) {
    State = state;
    SceneObject = std::move(workObject);
    Price = std::move(price);
    IsUpgraded = isUpgraded;
    Until = until;
    Expired = expired;
}

int32_t BaseWorkerWrapper::BusyWorkersCount() const {
    return _workers.Count([](const auto& worker) { return worker->State == WorkerState::Busy && worker->SceneObject; });
}

int32_t BaseWorkerWrapper::MaxUpgradedWorkerCount() const {
    return MaxCount() ? StaticData::Current()->ConstructionData->GetMaxWorkersUpgradeCount() : 0;
}

List<int32_t> BaseWorkerWrapper::AdditionalWorkerIds() const {
    return ((*StaticData::Current()->BlackMarketData).*Kind().AdditionalIds)();
}

Ref<const Resources> BaseWorkerWrapper::GetWorkerNextPrice() const {
    return Owner().Shop().GetBlackMarketItemPrice(AdditionalWorkerIds().FirstOrDefault());
}

int32_t BaseWorkerWrapper::GetRegular() const { return (*GameData().ConstructionData).*Kind().Regular; }

List<DateTime> BaseWorkerWrapper::GetAdditional() const {
    const auto& dates = (*GameData().ConstructionData).*Kind().Additional;
    return dates ? dates : List<DateTime>::New();
}

int32_t BaseWorkerWrapper::GetMaxAdditional() const {
    return (*StaticData::Current()->ConstructionData).*Kind().MaxAdditional;
}

static bool IsInFutureCity(const SceneObject& object) {
    return object.GraphicsInfo && object.GraphicsInfo->Layer == SceneLayer::Future;
}

/// Returns the objects in progress that need a worker. The work that ends last comes first. Regular workers get it,
/// because temporary workers may leave before it is finished.
List<Ref<SceneObject>> BaseWorkerWrapper::GetWork() const {
    return InProgress()
        .Where([&](const auto& object) { return NeedsWorker(*object); })
        .OrderByDescending([](const auto& object) { return object->ConstructionInfo->ConstructionFinishTime; });
}

void BaseWorkerWrapper::Update() {
    if (Assign(GetWork(), /*stopIfNobodyIsFree=*/true)) throw ArgumentException("Worker");
}

/// Does nothing before the player's state and the configuration have been loaded.
void BaseWorkerWrapper::TryUpdate() {
    const auto configuration = StaticData::Current();
    if (!GameData().ConstructionData || !configuration || !configuration->ConstructionData) return;
    if (!Features()) return;
    const auto work = GetWork();
    if (!Assign(work, /*stopIfNobodyIsFree=*/false)) return;
    // Longer work may have taken the upgraded workers, although others could do it. Only upgraded workers can build in
    // the future city, so assign all workers again and begin there.
    const auto fromFutureCity = work.OrderByDescending([](const auto& object) { return IsInFutureCity(*object); });
    if (const auto object = Assign(fromFutureCity, /*stopIfNobodyIsFree=*/false))
        Log.WarnFormat("Nobody is free to work on {0} of type {1}", object->Id, object->TypeId);
}

/// Resets all workers, so that none of them has work. The list contains first the regular workers, then the temporary
/// ones, and then workers that the player can still hire.
void BaseWorkerWrapper::ResetWorkers() {
    const auto additional = GetAdditional();
    const int32_t regular = GetRegular();
    const int32_t upgraded = GetUpgraded();
    const auto upgradePrice = GetUpgradePrice();
    const auto hirePrice = GetPrice();
    // The server may grant more workers than the configuration allows. Use the larger number, up to `MostWorkers`.
    const int32_t workerCount = std::min(std::max(GetMaxCount(), regular + additional.Count()), MostWorkers);
    while (_workers.Count() < workerCount) _workers.Add(New<WorkerInfo>());

    for (int32_t i = 0; i < _workers.Count(); ++i) {
        const bool isRegular = i < regular;
        const bool isTemporary = !isRegular && i < regular + additional.Count();
        const bool isHired = isRegular || isTemporary;
        const bool isUpgraded = isRegular && i < upgraded;
        Ref<const Resources> price;  // stays null if there is nothing to buy for this worker
        if (!isHired) price = hirePrice;
        if (isRegular && !isUpgraded) price = upgradePrice;
        std::optional<DateTime> leavingTime;  // only temporary workers leave
        if (isTemporary) leavingTime = additional[i - regular];
        _workers[i]->SetState(isHired ? WorkerState::Ready : WorkerState::Disabled, /*workObject=*/nullptr, price,
                              isUpgraded, leavingTime, /*expired=*/false);
    }
}

/// Assigns a worker to each object in `work`, because the server only knows how many workers the player has. Returns
/// the first object for which no worker is free, or null. If `stopIfNobodyIsFree` is true, the function stops at this
/// object and assigns no further workers.
Ref<SceneObject> BaseWorkerWrapper::Assign(const List<Ref<SceneObject>>& work, bool stopIfNobodyIsFree) {
    ResetWorkers();
    const bool ShopSettings::* setting = Kind().TimeValidation;
    const bool mustStayUntilFinish = (*Features()->Shop).*setting;
    Ref<SceneObject> firstWithoutWorker;
    for (const auto& object : work) {
        if (const auto worker = FindFor(*object, mustStayUntilFinish)) {
            const Ref<const Resources> noPrice;
            const std::optional<DateTime> noLeavingTime;  // only shown for free workers
            // The state `Disabled` means that the player hasn't hired this worker. FindFor() returns such an entry if
            // the work was started by a temporary worker who has left since.
            const bool expired = worker->State == WorkerState::Disabled;
            worker->SetState(WorkerState::Busy, object, noPrice, worker->IsUpgraded, noLeavingTime, expired);
            continue;
        }
        if (stopIfNobodyIsFree) return object;
        if (!firstWithoutWorker) firstWithoutWorker = object;
    }
    OnChanged.Enqueue();
    return firstWithoutWorker;
}

/// Returns the worker who does the work on this object, or null if nobody is free for it. Only upgraded workers can
/// build in the future city, the second part of the player's base. So other work goes to regular workers who aren't
/// upgraded, if one is free. Temporary workers come last. If `mustStayUntilFinish` is true, a temporary worker can't do
/// work that ends after this worker leaves.
Ref<WorkerInfo> BaseWorkerWrapper::FindFor(const SceneObject& object, bool mustStayUntilFinish) const {
    const auto freeWorkers = _workers.Where([](const auto& worker) { return worker->State == WorkerState::Ready; });
    const auto upgradedWorker = freeWorkers.FirstOrDefault(&WorkerInfo::IsUpgraded);
    if (IsInFutureCity(object)) return upgradedWorker;

    const auto isRegular = [](const auto& worker) { return !worker->IsTemporary() && !worker->IsUpgraded; };
    if (const auto worker = freeWorkers.FirstOrDefault(isRegular)) return worker;
    if (upgradedWorker) return upgradedWorker;
    const auto temporaryWorkers = freeWorkers.Where(&WorkerInfo::IsTemporary);
    if (mustStayUntilFinish) {
        const auto finish = object.ConstructionInfo->ConstructionFinishTime;
        return temporaryWorkers.Where([&](const auto& worker) { return worker->Until >= finish; })
            .FindMin(&WorkerInfo::Until);
    }
    if (!temporaryWorkers.IsNullOrEmpty()) return temporaryWorkers.First();
    // No hired worker is free, so the work was started by a temporary worker who has left since. Use the entry of a
    // worker that isn't hired, so that the screens still show the work.
    return _workers.FirstOrDefault([](const auto& worker) { return worker->State == WorkerState::Disabled; });
}

}
