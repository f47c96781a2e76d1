#pragma once

#include "model/economy/FutureCityIds.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A special ability that troops of the future have in a battle, with its probability.
class FutureUnitAbilityContext : public SimpleContext {
    VANTREL_OBJECT(FutureUnitAbilityContext)
public:
    struct Params {
        SpecialAbilityTypeId AbilityType{};
        /// In the report of a battle, says whether the ability was active. Null before a battle.
        std::optional<bool> AbilityActive = {};
        bool AbilityAvailable = false;
        double Value = 0;
        double Probability = 0;
    };
    IntProperty AbilityType;
    BoolProperty AbilityActive, AbilityAvailable;
    StringProperty Value, Probability;

    void Set(const Params& params);
    static String GetFormattedAbilityValue(SpecialAbilityTypeId type, double value);
    /// Returns the abilities of the given troops. The key of `troops` is the type id.
    static List<Params> GetSpecialAbilitiesParams(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops,
                                                  SpecialAbilityEvent event);
};

/// The abilities of the troops in a march. The player can include troops that are already at the target.
class FutureAbilitiesContext : public SimpleContext {
    VANTREL_OBJECT(FutureAbilitiesContext)
public:
    Child<ContextList<FutureUnitAbilityContext>> Abilities;
    BoolProperty AreAdditionalTroopsAvailable, AreAdditionalAbilitiesIncluded;
    StringProperty AdditionalAbilitiesDescription;

    void Set(const UserReadGuard& user, const TroopsFilterSettings& settings, SpecialAbilityEvent event,
             const Dictionary<int32_t, int64_t>& selected);
    void ClickReinforcementAbilitiesIncluded();

private:
    void Show(const UserReadGuard& user);

    SpecialAbilityEvent _event{};
    Dictionary<int32_t, int64_t> _selected, _troopsAtTarget;
};

}
