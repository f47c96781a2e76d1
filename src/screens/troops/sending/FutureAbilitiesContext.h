#pragma once

#include "model/economy/FutureCityIds.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// What future troops can do in a fight, and how likely they will.
class FutureUnitAbilityContext : public SimpleContext {
    VANTREL_OBJECT(FutureUnitAbilityContext)
public:
    struct Params {
        SpecialAbilityTypeId AbilityType{};
        /// Absent where chance decides.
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
    /// Of these troops, by their types.
    static List<Params> GetSpecialAbilitiesParams(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops,
                                                  SpecialAbilityEvent event);
};

/// The same for a march, if wanted with troops that are there already.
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
    Dictionary<int32_t, int64_t> _selected, _additional;
};

}
