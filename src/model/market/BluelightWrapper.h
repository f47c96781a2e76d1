#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BluelightState;
class UserBluelightData;

/// Events in which payments earn points, and points chests.
class BluelightWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<BluelightState>> OnOpened{"BluelightWrapper.OnOpened"};
    const UserEvent<Ref<BluelightState>> OnChanged{"BluelightWrapper.OnChanged"};

    /// Null when there were none.
    const Ref<UserBluelightData>& BluelightData() const;
    bool HasData() const { return BluelightData() != nullptr; }
    /// Beyond the last step.
    double PointsOverflow() const;
    /// Never absent.
    List<Ref<BluelightState>> States() const;
    // Null when there is none.
    Ref<BluelightState> GetState(int64_t eventId) const;
    Ref<BluelightState> GetActive() const;
    /// -1 for a state that isn't there.
    static int32_t GetPointsToNextStep(const Ref<BluelightState>& state);
    /// What a payment of so many dollars brings; 0 where payments bring none.
    static double GetPointByPrice(double price);
};

class BluelightWrapper : public BluelightWrapperReadOnly {
public:
    using BluelightWrapperReadOnly::BluelightWrapperReadOnly;

    // Of the bonuses that the player didn't see yet. False when there is nothing to change.
    bool RemoveBonus(int64_t eventId, int32_t bonusId);
    bool AddBonus(int64_t eventId, int32_t bonusId);
};

}
