#include "screens/troops/sending/FutureAbilitiesContext.h"

#include <cmath>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(FutureUnitAbilityContext, Context, nullptr,
    FIELD(AbilityType), FIELD(AbilityActive), FIELD(AbilityAvailable), FIELD(Value), FIELD(Probability))
VANTREL_TYPE(FutureAbilitiesContext, Context, nullptr,
    FIELD(Abilities), FIELD(AreAdditionalTroopsAvailable), FIELD(AreAdditionalAbilitiesIncluded),
    FIELD(AdditionalAbilitiesDescription), METHOD(ClickReinforcementAbilitiesIncluded))

/// Converts a share from 0 to 1 into percent with one decimal place, for example 0.1234 into 12.3.
static double ToPercent(double share) { return std::round(share * 1000) / 10; }

/// Shows one special ability of future troops, and the probability that it becomes active. Shows "-" if it can't become
/// active. In the report of a battle, `params.AbilityActive` says whether the ability was active, and the probability
/// is always shown.
void FutureUnitAbilityContext::Set(const Params& params) {
    AbilityType.Set(static_cast<int32_t>(params.AbilityType));
    AbilityAvailable.Set(params.AbilityAvailable);
    const bool isReport = params.AbilityActive.has_value();
    AbilityActive.Set(params.AbilityActive.value_or(params.Probability > 0));
    Value.Set(GetFormattedAbilityValue(params.AbilityType, params.Value));
    if (AbilityActive || isReport)
        Probability.SetLocalizedValue("forms-global-variableWithPercentage", ToPercent(params.Probability));
    else
        Probability.Set("-");
}

/// Formats the value of an ability. This is a percentage for most abilities, a speed for one of them, and an amount of
/// resources for another one.
String FutureUnitAbilityContext::GetFormattedAbilityValue(SpecialAbilityTypeId type, double value) {
    if (type == SpecialAbilityTypeId::ArmoredOffUnitSpeedDeterminedByTroops)
        return Format("{0:0.#} {1}", value, Localized("forms-unitInfo-speedKmHour"));
    if (type == SpecialAbilityTypeId::ArtilleryOffBunkerResourcesRobbery)
        return FormatHelper::FormatNumber(value);
    return Localized("forms-global-variableWithPercentage", ToPercent(value));
}

/// Returns the special abilities that future troops have in this type of battle.
List<FutureUnitAbilityContext::Params> FutureUnitAbilityContext::GetSpecialAbilitiesParams(
    const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops, SpecialAbilityEvent event) {
    const auto values = user.FutureCity().GetSpecialAbilitiesValues(event, troops);
    const auto chances = user.FutureCity().GetSpecialAbilitiesProbabilities(troops, event);
    const auto available = FutureCityWrapperReadOnly::GetAvailableAbilities(event);
    auto abilities = List<Params>::New();
    for (const auto& [type, value] : values)
        abilities.Add({.AbilityType = type, .AbilityAvailable = available.Contains(type), .Value = value,
                       .Probability = chances.GetValueOrDefault(type)});
    return abilities.OrderBy(&Params::AbilityType);
}

/// Shows the abilities of the selected troops. They will fight together with the troops that are already at the target,
/// so the player can include the abilities of those troops.
void FutureAbilitiesContext::Set(const UserReadGuard& user, const TroopsFilterSettings& settings,
                                 SpecialAbilityEvent event, const Dictionary<int32_t, int64_t>& selected) {
    _event = event;
    _selected = selected;
    _troopsAtTarget = nullptr;
    const bool isDefence = event == SpecialAbilityEvent::OwnSectorDefence;
    if (isDefence)
        _troopsAtTarget = TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserAll, {});
    else if (settings.OrderId == TroopsOrderId::Reinforcement && settings.TargetId)
        _troopsAtTarget = TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserInOtherSector,
                                                                {.TargetId = settings.TargetId});
    AdditionalAbilitiesDescription.SetLocalizedValue(isDefence
                                                         ? "forms-troopsSending-futureUnits-includeOwn"
                                                         : "forms-troopsSending-futureUnits-includeReinforcements");
    AreAdditionalTroopsAvailable.Set(!_troopsAtTarget.IsNullOrEmpty());
    Show(user);
}

/// Lists the abilities of the selected troops, and of the troops at the target if the player has included them.
void FutureAbilitiesContext::Show(const UserReadGuard& user) {
    const auto troops =
        TroopsSendingHelper::AddTwoDictionaries(_selected, AreAdditionalAbilitiesIncluded ? _troopsAtTarget : nullptr);
    Abilities->Set(FutureUnitAbilityContext::GetSpecialAbilitiesParams(user, troops, _event));
}

void FutureAbilitiesContext::ClickReinforcementAbilitiesIncluded() {
    AreAdditionalAbilitiesIncluded.Set(!AreAdditionalAbilitiesIncluded);
    Show(AppModel::ReadUserOrUseCurrent());
}

}
