#include "screens/troops/sending/FutureAbilitiesContext.h"

#include <cmath>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/army/TroopsCounts.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(FutureUnitAbilityContext, Context,
    FIELD(AbilityType), FIELD(AbilityActive), FIELD(AbilityAvailable), FIELD(Value), FIELD(Probability))
VANTREL_TYPE(FutureAbilitiesContext, Context,
    FIELD(Abilities), FIELD(AreAdditionalTroopsAvailable), FIELD(AreAdditionalAbilitiesIncluded),
    FIELD(AdditionalAbilitiesDescription), METHOD(ClickReinforcementAbilitiesIncluded))

/// Converts a share from 0 to 1 into percent with one decimal place, for example 0.1234 into 12.3.
static double ToPercent(double share) { return std::round(share * 1000) / 10; }

/// Shows one special ability, and the probability that it becomes active in a battle. If the probability is 0, shows
/// "-" instead. The report of a battle always shows the probability, and also whether the ability was active.
void FutureUnitAbilityContext::Set(const Params& params) {
    AbilityType.Set(params.AbilityType);
    AbilityAvailable.Set(params.AbilityAvailable);
    const bool isReport = params.AbilityActive.has_value();
    AbilityActive.Set(params.AbilityActive.value_or(params.Probability > 0));
    Value.Set(GetFormattedAbilityValue(params.AbilityType, params.Value));
    if (AbilityActive || isReport)
        Probability.SetLocalizedValue("forms-global-variableWithPercentage", ToPercent(params.Probability));
    else
        Probability.Set("-");
}

/// Formats the strength of an ability. This is a speed if the ability makes troops faster, and an amount of resources
/// if troops rob the enemy's bunker. For all other abilities it is a percentage.
String FutureUnitAbilityContext::GetFormattedAbilityValue(SpecialAbilityTypeId type, double value) {
    if (type == SpecialAbilityTypeId::ArmoredOffUnitSpeedDeterminedByTroops)
        return Format("{0:0.#} {1}", value, Localized("forms-unitInfo-speedKmHour"));
    if (type == SpecialAbilityTypeId::ArtilleryOffBunkerResourcesRobbery)
        return FormatHelper::FormatNumber(value);
    return Localized("forms-global-variableWithPercentage", ToPercent(value));
}

/// If the player attacks in this kind of battle (`event`), returns the abilities for attackers, otherwise those for
/// defenders. Abilities that don't work in this battle are returned too, but with `AbilityAvailable` set to false.
List<FutureUnitAbilityContext::Params> FutureUnitAbilityContext::GetSpecialAbilitiesParams(
    const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops, SpecialAbilityEvent event) {
    const auto values = user.FutureCity().GetSpecialAbilitiesValues(event, troops);
    const auto chances = user.FutureCity().GetSpecialAbilitiesProbabilities(troops, event);
    const auto available = FutureCityWrapper::GetAvailableAbilities(event);
    auto abilities = List<Params>::New();
    for (const auto& [type, value] : values)
        abilities.Add({.AbilityType = type, .AbilityAvailable = available.Contains(type), .Value = value,
                       .Probability = chances.GetValueOrDefault(type)});
    return abilities.OrderBy(&Params::AbilityType);
}

/// Shows the abilities of the selected troops. If the player already has other troops at the target, all of them will
/// fight together. So the player can include these other troops, which makes the abilities more probable.
void FutureAbilitiesContext::Set(const UserReadGuard& user, const TroopsFilterSettings& settings,
                                 SpecialAbilityEvent event, const Dictionary<int32_t, int64_t>& selected) {
    _event = event;
    _selected = selected;
    _troopsAtTarget = nullptr;
    // After the troops have returned home, they defend the player's base together with the troops there.
    const bool returnsHome = event == SpecialAbilityEvent::OwnSectorDefence;
    if (returnsHome)
        _troopsAtTarget = TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserAll, {});
    else if (settings.OrderId == TroopsOrderId::Reinforcement && settings.TargetId)
        _troopsAtTarget = TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserInOtherSector,
                                                                {.TargetId = settings.TargetId});
    AdditionalAbilitiesDescription.SetLocalizedValue(returnsHome
                                                         ? "forms-troopsSending-futureUnits-includeOwn"
                                                         : "forms-troopsSending-futureUnits-includeReinforcements");
    AreAdditionalTroopsAvailable.Set(!_troopsAtTarget.IsNullOrEmpty());
    Show(user);
}

/// Lists the abilities of the selected troops, and of the troops at the target if the player has included them.
void FutureAbilitiesContext::Show(const UserReadGuard& user) {
    const auto troops = Sum(_selected, AreAdditionalAbilitiesIncluded ? _troopsAtTarget : nullptr);
    Abilities->Set(FutureUnitAbilityContext::GetSpecialAbilitiesParams(user, troops, _event));
}

void FutureAbilitiesContext::ClickReinforcementAbilitiesIncluded() {
    AreAdditionalAbilitiesIncluded.Set(!AreAdditionalAbilitiesIncluded);
    Show(AppModel::ReadUser());
}

}
