#pragma once

#include "base/List.h"
#include "model/player/NEvent.h"

namespace vantrel {

class BaseWorkerWrapper;
class ConstructionData;
class ResourceConsumptionBonusBoost;
class ResourceMiningBoost;

/// The time of one of those who were hired for a while is over.
class NEventAdditionalExpired : public NEvent {
public:
    /// `count` is that of those who are there until then.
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

/// Renews the boost if the player chose so and can pay.
class NEventBoostFinished : public NEvent {
public:
    NEventBoostFinished(Ref<ResourceMiningBoost> boost, DateTime time) noexcept;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;

private:
    const Ref<ResourceMiningBoost> _miningBoost;
};

/// Renews the boost if the player chose so and can pay.
class NEventConsumptionBonusBoostFinished : public NEvent {
public:
    NEventConsumptionBonusBoostFinished(Ref<ResourceConsumptionBonusBoost> boost, DateTime time) noexcept;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;

private:
    const Ref<ResourceConsumptionBonusBoost> _consumptionBoost;
};

}
