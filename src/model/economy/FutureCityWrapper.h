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

/// The second layer of the player's base, and the special abilities of its troops.
class FutureCityWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using Counts = Dictionary<int32_t, int64_t>;  // by troops type
    using ByAbility = Dictionary<SpecialAbilityTypeId, double>;

    bool HasData() const;
    bool FutureCityAvailable() const;

    // In a fight. The server decides on them; this is what the player is shown. Anything that isn't one throws.
    static List<SpecialAbilityTypeId> GetAvailableAbilities(SpecialAbilityEvent event);
    /// How strong all abilities of the player's side are, also those that this fight doesn't allow. Absent troops stand
    /// for any.
    ByAbility GetSpecialAbilitiesValues(SpecialAbilityEvent event, const Counts& troops) const;
    /// How likely those allowed work, up to 1; only of those that the troops can have.
    ByAbility GetSpecialAbilitiesProbabilities(const Counts& troops, SpecialAbilityEvent event) const;

    /// Before it is researched, what the player has without it; null for nothing.
    Ref<const TechnologyLevelInfo> GetUserTechnologyLevelInfo(const SceneObjectType& technologyType) const;
    static bool IsRobot(int32_t troopsTypeId);
    /// What researched technologies take off the price of bringing such troops back, as a part of 1.
    double GetResurrectionPriceDiscountPercent(int32_t troopsTypeId) const;
};

class FutureCityWrapper : public FutureCityWrapperReadOnly {
public:
    using FutureCityWrapperReadOnly::FutureCityWrapperReadOnly;

    void EnableFutureCity();
    void UndoEnableFutureCity();
};

}
