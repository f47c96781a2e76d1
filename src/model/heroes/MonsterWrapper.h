#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "core/CachedList.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserMonster;

class MonsterWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"MonsterWrapper.OnChanged"};

    /// What attacks on monsters cost.
    double EnergyPoints() const;
    /// Never absent.
    CachedList<UserMonster, int64_t> Get() const;
    /// Null when there is none.
    Ref<UserMonster> Get(int64_t id) const { return Get().Get(id); }
    /// How long a general is on his way to one.
    TimeSpan GetMovingTime() const;
};

class MonsterWrapper : public MonsterWrapperReadOnly {
public:
    using MonsterWrapperReadOnly::MonsterWrapperReadOnly;

    void SetEnergyPoints(double points);
    /// Energy comes back by the hour, up to its limit. Tells the player once, at `time`, that it is full.
    void ProcessEnergyMining(double hours, DateTime time);
};

}
