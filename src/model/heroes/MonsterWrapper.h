#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "core/CachedList.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserMonster;

class MonsterWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"MonsterWrapper.OnChanged"};

    /// Returns the player's energy points. Each attack on a monster costs some.
    double EnergyPoints() const;
    /// Returns the monsters on the map that only this player sees. Never null.
    CachedList<UserMonster, int64_t> Get() const;
    /// Returns the monster with this id, or null if there is none.
    Ref<UserMonster> Get(int64_t id) const { return Get().Get(id); }
    /// Returns how long a general travels to a monster. This takes equally long for all monsters, however far away they
    /// are.
    TimeSpan GetMovingTime() const;

    void SetEnergyPoints(double points);
    /// Adds the energy that recovers in `hours`, up to the limit. `time` is the time of the notification that the
    /// player gets when the limit is reached.
    void ProcessEnergyMining(double hours, DateTime time);
};

}
