#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BluelightState;
class UserBluelightData;

/// The player's bluelight events. In such an event, payments earn points, and points earn chests.
class BluelightWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<BluelightState>> OnOpened{"BluelightWrapper.OnOpened"};
    const UserEvent<Ref<BluelightState>> OnChanged{"BluelightWrapper.OnChanged"};

    /// Returns the player's data about bluelight events, or null if there has never been one.
    const Ref<UserBluelightData>& BluelightData() const;
    bool HasData() const { return BluelightData() != nullptr; }
    /// Returns the points that the player has earned after reaching the last step of an event.
    double PointsOverflow() const;
    /// Returns the player's progress in each event. Never returns null.
    List<Ref<BluelightState>> States() const;
    // Return the player's progress in an event, or null if there is no such event.
    Ref<BluelightState> GetState(int64_t eventId) const;
    Ref<BluelightState> GetActive() const;
    /// Returns how many points are missing for the next step of the event, or -1 if `state` is null.
    static int32_t GetPointsToNextStep(const Ref<BluelightState>& state);
    /// Returns the points for a payment in dollars. Returns 0 if payments don't earn points.
    static double GetPointByPrice(double price);

    // Functions that change the list of bonuses that the player hasn't seen yet. They return false if nothing changes.
    bool RemoveBonus(int64_t eventId, int32_t bonusId);
    bool AddBonus(int64_t eventId, int32_t bonusId);
};

}
