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

/// Sets what the worker does now. A worker builds, researches or dismantles one object at a time.
void WorkerInfo::SetState(WorkerState state, Ref<vantrel::SceneObject> so, Ref<const Resources> price, bool isUpgraded,
                          std::optional<DateTime> until, bool expired) {
    State = state;
    SceneObject = std::move(so);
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

void BaseWorkerWrapper::Update() {
    if (const auto so = Assign(true)) throw ArgumentException("Worker");
}

void BaseWorkerWrapper::TryUpdate() {
    const auto configuration = StaticData::Current();
    if (!GameData().ConstructionData || !configuration || !configuration->ConstructionData) return;
    if (!Features()) return;
    if (const auto so = Assign(false)) Log.WarnFormat("Nobody is free to work on {0} of type {1}", so->Id, so->TypeId);
}

/// Assigns a worker to each object in progress, because the server only knows how many workers the player has. Returns
/// the first object for which no worker was free.
Ref<SceneObject> BaseWorkerWrapper::Assign(bool stopAtFirst) {
    const auto additional = GetAdditional();
    const int32_t regular = GetRegular();
    const int32_t upgraded = GetUpgraded();
    const auto upgradePrice = GetUpgradePrice();
    const auto price = GetPrice();
    // The server may grant more workers than the configuration allows.
    const int32_t workerCount = std::min(std::max(GetMaxCount(), regular + additional.Count()), MostWorkers);
    while (_workers.Count() < workerCount) _workers.Add(New<WorkerInfo>());

    for (int32_t i = 0; i < _workers.Count(); ++i) {
        auto& worker = *_workers[i];
        if (i < regular) {
            const bool isUpgraded = i < upgraded;
            worker.SetState(WorkerState::Ready, nullptr, isUpgraded ? nullptr : upgradePrice, isUpgraded, {}, false);
        } else if (i < regular + additional.Count()) {
            worker.SetState(WorkerState::Ready, nullptr, nullptr, false, additional[i - regular], false);
        } else {
            worker.SetState(WorkerState::Disabled, nullptr, price, false, {}, false);
        }
    }

    // Regular workers get the longest work, and temporary workers get the rest.
    const auto inProgress = InProgress().OrderByDescending(
        [](const auto& object) { return object->ConstructionInfo->ConstructionFinishTime; });
    const bool timeValidation = (*Features()->Shop).*Kind().TimeValidation;
    Ref<SceneObject> withoutWorker;
    for (const auto& object : inProgress) {
        if (!IsNeedWorker(*object)) continue;
        if (const auto worker = FindFor(*object, timeValidation)) {
            const bool expired = worker->State == WorkerState::Disabled;
            worker->SetState(WorkerState::Busy, object, nullptr, worker->IsUpgraded, {}, expired);
            continue;
        }
        if (stopAtFirst) return object;
        if (!withoutWorker) withoutWorker = object;
    }
    OnChanged.Enqueue();
    return withoutWorker;
}

/// Returns the worker for this object, or null if there is none. Objects in the city of the future need an upgraded
/// worker. For the others, permanent workers come first.
Ref<WorkerInfo> BaseWorkerWrapper::FindFor(const SceneObject& object, bool timeValidation) const {
    const auto readyWorkers = _workers.Where([](const auto& worker) { return worker->State == WorkerState::Ready; });
    const auto upgradedWorker = readyWorkers.FirstOrDefault(&WorkerInfo::IsUpgraded);
    if (object.GraphicsInfo && object.GraphicsInfo->Layer == SceneLayer::Future) return upgradedWorker;

    const auto isPlain = [](const auto& worker) { return !worker->IsTemporary() && !worker->IsUpgraded; };
    if (const auto worker = readyWorkers.FirstOrDefault(isPlain)) return worker;
    if (upgradedWorker) return upgradedWorker;
    const auto temporary = readyWorkers.Where(&WorkerInfo::IsTemporary);
    if (timeValidation) {
        const auto finish = object.ConstructionInfo->ConstructionFinishTime;
        return temporary.Where([&](const auto& worker) { return worker->Until >= finish; }).FindMin(&WorkerInfo::Until);
    }
    if (!temporary.IsNullOrEmpty()) return temporary.First();
    // If no worker is free, the work is shown at one who isn't hired.
    return _workers.FirstOrDefault([](const auto& worker) { return worker->State == WorkerState::Disabled; });
}

}
