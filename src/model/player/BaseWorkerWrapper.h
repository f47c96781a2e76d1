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

/// The place of one worker, hired or not.
class WorkerInfo : public Object {
public:
    WorkerState State = WorkerState::Disabled;
    Ref<vantrel::SceneObject> SceneObject;  // at work on it
    Ref<const Resources> Price;             // to upgrade the worker, or to hire one more
    std::optional<DateTime> Until;          // of a temporary one that is free
    bool Expired = false;                   // a place taken though nobody was free
    bool IsUpgraded = false;

    bool IsTemporary() const noexcept { return Until || Expired; }
    bool IsWorkerInProgress() const;
    void SetState(WorkerState state, Ref<vantrel::SceneObject> so, Ref<const Resources> price, bool isUpgraded,
                  std::optional<DateTime> until, bool expired);
};

/// Where the numbers of a kind of workers stand.
struct WorkerKind {
    int32_t ConstructionData::* Regular;
    List<DateTime> ConstructionData::* Additional;  // when the temporary ones leave
    int32_t StaticConstructionData::* MaxAdditional;
    const List<int32_t>& (StaticBlackMarketData::*AdditionalIds)() const;
    /// Whether a temporary one must stay until the work is done.
    bool ShopSettings::* TimeValidation;
};

/// Who works on what. Follows from the numbers of workers and the objects in progress; nothing of it is sent.
class BaseWorkerWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"Researchers.OnChanged"};

    const List<Ref<WorkerInfo>>& Workers() const noexcept { return _workers; }
    int32_t MaxCount() const { return _workers.Count(); }
    /// Regular and temporary ones, busy or not.
    int32_t AvailableWorkersCount() const { return GetRegular() + GetAdditional().Count(); }
    int32_t BusyWorkersCount() const;
    int32_t GetRegular() const;
    /// When the temporary ones leave. Never absent.
    List<DateTime> GetAdditional() const;
    int32_t MaxUpgradedWorkerCount() const;

    /// Items of the black market that give a temporary one.
    List<int32_t> AdditionalWorkerIds() const;
    /// Null when there are no more to hire.
    virtual Ref<const Resources> GetWorkerNextPrice() const;

    /// Assigns the workers anew. Throws when somebody is missing; those assigned by then stay so.
    void Update();
    /// For whatever isn't about workers itself: a state that lacks some is logged, and the rest goes on.
    void TryUpdate();
    void UpdateOnFullUserRefresh() override { TryUpdate(); }

protected:
    virtual const WorkerKind& Kind() const = 0;
    virtual List<Ref<SceneObject>> InProgress() const = 0;
    int32_t GetMaxAdditional() const;
    virtual int32_t GetUpgraded() const { return 0; }
    virtual Ref<const Resources> GetUpgradePrice() const { return nullptr; }
    virtual Ref<const Resources> GetPrice() const { return nullptr; }
    virtual bool IsNeedWorker(const SceneObject&) const { return true; }
    /// How many there can ever be, by the configuration and the counts of now.
    virtual int32_t GetMaxCount() const { return GetRegular() + GetMaxAdditional(); }

    void SetUp() override { TryUpdate(); }

private:
    /// Gives the first object that nobody was free for.
    Ref<SceneObject> Assign(bool stopAtFirst);
    Ref<WorkerInfo> FindFor(const SceneObject& so, bool timeValidation) const;

    List<Ref<WorkerInfo>> _workers = List<Ref<WorkerInfo>>::New();
};

}
