#pragma once

#include "model/economy/FutureCityIds.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A special ability of troops from the future city, for example a surprise attack. It becomes active in a battle only
/// with a certain probability.
class FutureUnitAbilityContext : public Context {
    VANTREL_OBJECT(FutureUnitAbilityContext)
public:
    struct Params {
        SpecialAbilityTypeId AbilityType{};
        /// In the report of a battle, says whether the ability was active. Null before a battle.
        std::optional<bool> AbilityActive = {};
        /// False if the ability doesn't work in this kind of battle.
        bool AbilityAvailable = false;
        double Value = 0;
        double Probability = 0;
    };
    IntProperty AbilityType;
    BoolProperty AbilityActive, AbilityAvailable;
    StringProperty Value, Probability;

    void Set(const Params& params);
    static String GetFormattedAbilityValue(SpecialAbilityTypeId type, double value);
    /// Returns the special abilities that the given troops have in this kind of battle. `troops` contains the number of
    /// troops by their type id.
    static List<Params> GetSpecialAbilitiesParams(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops,
                                                  SpecialAbilityEvent event);
};

/// The special abilities of the troops that the player is about to send. The player can include the abilities of other
/// troops that are already at the target.
class FutureAbilitiesContext : public Context {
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
