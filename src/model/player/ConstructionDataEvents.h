#pragma once

#include "base/List.h"
#include "model/player/NEvent.h"

namespace vantrel {

class BaseWorkerWrapper;
class ConstructionData;
class ResourceConsumptionBonusBoost;
class ResourceMiningBoost;
class UserReadGuard;

/// Returns true if a boost is bought again when it ends. This happens if the player has chosen automatic renewal, the
/// shop sells the boost, and the player can pay. `Boost` is the type of the boost: `ResourceMiningBoost` or
/// `ResourceConsumptionBonusBoost`.
template <class Boost>
bool IsRenewed(const UserReadGuard& user, const Boost& boost);

/// A temporary worker leaves.
class NEventAdditionalExpired : public NEvent {
public:
    /// `count` is the number of temporary workers before the event. Two workers can leave at the same time. Their
    /// events then differ only in `count`. Without it, the second event would be ignored as a repetition of the first.
    NEventAdditionalExpired(DateTime time, int32_t count) noexcept : NEvent(time, nullptr, count) {}

protected:
    void Remove(UserEditGuard& user, List<DateTime> ConstructionData::* dates, BaseWorkerWrapper& workers) const;
};

class NEventAdditionalWorkerExpired : public NEventAdditionalExpired {
public:
    using NEventAdditionalExpired::NEventAdditionalExpired;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;
};

class NEventAdditionalResearcherExpired : public NEventAdditionalExpired {
public:
    using NEventAdditionalExpired::NEventAdditionalExpired;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;
};

class NEventAdditionalInventoryDestroyerExpired : public NEventAdditionalExpired {
public:
    using NEventAdditionalExpired::NEventAdditionalExpired;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;
};

/// A boost for the production of a resource ends. It is renewed if the player has chosen automatic renewal and can pay.
class NEventBoostFinished : public NEvent {
public:
    NEventBoostFinished(Ref<ResourceMiningBoost> boost, DateTime time) noexcept;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;

private:
    const Ref<ResourceMiningBoost> _miningBoost;
};

/// A boost for the upkeep of troops ends. It is renewed if the player has chosen automatic renewal and can pay.
class NEventConsumptionBonusBoostFinished : public NEvent {
public:
    NEventConsumptionBonusBoostFinished(Ref<ResourceConsumptionBonusBoost> boost, DateTime time) noexcept;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;

private:
    const Ref<ResourceConsumptionBonusBoost> _consumptionBoost;
};

}
