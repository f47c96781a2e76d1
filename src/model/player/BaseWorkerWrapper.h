#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ConstructionData;
class Resources;
class SceneObject;
class ShopSettings;
class StaticBlackMarketData;
class StaticConstructionData;

VANTREL_ENUM(WorkerState, int32_t, Disabled = 0, Ready = 1, Busy = 2)

/// An entry in the list of workers. The worker is busy, is free, or can still be hired.
class WorkerInfo : public Object {
public:
    WorkerState State = WorkerState::Disabled;
    Ref<vantrel::SceneObject> SceneObject;  // that the worker is building or researching
    Ref<const Resources> Price;             // to upgrade this worker, or to hire one more
    std::optional<DateTime> Until;          // when a free temporary worker leaves
    bool Expired = false;                   // true if a temporary worker has started the work and has left since
    bool IsUpgraded = false;

    bool IsTemporary() const noexcept { return Until || Expired; }
    bool IsWorkerInProgress() const;
    void SetState(WorkerState state, Ref<vantrel::SceneObject> workObject, Ref<const Resources> price, bool isUpgraded,
                  std::optional<DateTime> until, bool expired);
};

/// The fields of the player's state and of the configuration that belong to one kind of workers, for example builders
/// or researchers.
struct WorkerKind {
    int32_t ConstructionData::* Regular;
    List<DateTime> ConstructionData::* Additional;  // times when the temporary workers leave
    int32_t StaticConstructionData::* MaxAdditional;
    const List<int32_t>& (StaticBlackMarketData::*AdditionalIds)() const;
    /// If this setting is on, a temporary worker can't start work that ends after the worker leaves.
    bool ShopSettings::* TimeValidation;
};

/// Assigns workers to the objects in progress. The assignment is computed from the numbers of workers and isn't sent to
/// the server.
class BaseWorkerWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"Researchers.OnChanged"};

    const List<Ref<WorkerInfo>>& Workers() const noexcept { return _workers; }
    int32_t MaxCount() const { return _workers.Count(); }
    /// Returns the number of regular and temporary workers, including busy ones.
    int32_t AvailableWorkersCount() const { return GetRegular() + GetAdditional().Count(); }
    int32_t BusyWorkersCount() const;
    int32_t GetRegular() const;
    /// Returns the times when the temporary workers leave. Returns an empty list if there are none.
    List<DateTime> GetAdditional() const;
    int32_t MaxUpgradedWorkerCount() const;

    /// Returns the ids of the black market items that give the player a temporary worker.
    List<int32_t> AdditionalWorkerIds() const;
    /// Returns the price of one more worker, or null if no more can be hired.
    virtual Ref<const Resources> GetWorkerNextPrice() const;

    /// Assigns the workers to the objects in progress again. Throws if no worker is free for an object. The remaining
    /// objects then get no worker.
    void Update();
    /// Like Update(), but assigns the workers in another order if no worker is free for an object. If this doesn't
    /// help, only logs a warning and continues with the other objects.
    void TryUpdate();
    void UpdateOnFullUserRefresh() override { TryUpdate(); }

protected:
    virtual const WorkerKind& Kind() const = 0;
    virtual List<Ref<SceneObject>> InProgress() const = 0;
    int32_t GetMaxAdditional() const;
    virtual int32_t GetUpgraded() const { return 0; }
    virtual Ref<const Resources> GetUpgradePrice() const { return nullptr; }
    virtual Ref<const Resources> GetPrice() const { return nullptr; }
    virtual bool NeedsWorker(const SceneObject&) const { return true; }
    /// Returns how many workers the player can have. By default, the player can only add temporary workers. So this is
    /// the current number of regular workers plus the maximum number of temporary ones.
    virtual int32_t GetMaxCount() const { return GetRegular() + GetMaxAdditional(); }

    void SetUp() override { TryUpdate(); }

private:
    void ResetWorkers();
    List<Ref<SceneObject>> GetWork() const;
    Ref<SceneObject> Assign(const List<Ref<SceneObject>>& work, bool stopIfNobodyIsFree);
    Ref<WorkerInfo> FindFor(const SceneObject& object, bool mustStayUntilFinish) const;

    List<Ref<WorkerInfo>> _workers = List<Ref<WorkerInfo>>::New();
};

}
