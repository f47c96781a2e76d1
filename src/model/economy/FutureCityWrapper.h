#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/List.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObjectType;
class TechnologyLevelInfo;
enum class SpecialAbilityEvent : int32_t;
enum class SpecialAbilityTypeId : int32_t;

/// The future city, which is the second part of the player's base, and the special abilities of its troops.
class FutureCityWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using Counts = Dictionary<int32_t, int64_t>;  // by troop type
    using ByAbility = Dictionary<SpecialAbilityTypeId, double>;

    bool HasData() const;
    bool FutureCityAvailable() const;

    // The following functions are only for the screens that show special abilities. They don't influence a fight,
    // because the server computes it. They throw if `event` is `Unavailable`.
    static List<SpecialAbilityTypeId> GetAvailableAbilities(SpecialAbilityEvent event);
    /// Returns the strength of each special ability of the troops. If the player attacks in this kind of fight, returns
    /// the abilities for attackers, otherwise those for defenders. Some of them don't work in this fight, but the
    /// screen also lists these, as unavailable. If `troops` is null, all types of troops count.
    ByAbility GetSpecialAbilitiesValues(SpecialAbilityEvent event, const Counts& troops) const;
    /// Returns the probability of each ability that is possible in this fight, from 0 to 1. Leaves out abilities that
    /// the troops can't have.
    ByAbility GetSpecialAbilitiesProbabilities(const Counts& troops, SpecialAbilityEvent event) const;

    /// Returns the values of the technology at its current level. If the player hasn't researched it, returns its
    /// default values, or null if there are none.
    Ref<const TechnologyLevelInfo> GetUserTechnologyLevelInfo(const SceneObjectType& technologyType) const;
    static bool IsRobot(int32_t troopsTypeId);
    /// Returns the discount that technologies give on the resurrection of the given troops. 0.1 means 10 percent.
    double GetResurrectionPriceDiscount(int32_t troopsTypeId) const;

    void EnableFutureCity();
    void UndoEnableFutureCity();
};

}
