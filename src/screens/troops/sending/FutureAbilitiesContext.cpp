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

/// Shows one special ability of future troops, with the chance that it works.
void FutureUnitAbilityContext::Set(const Params& params) {
    AbilityType.Set(static_cast<int32_t>(params.AbilityType));
    AbilityAvailable.Set(params.AbilityAvailable);
    AbilityActive.Set(params.AbilityActive.value_or(params.Probability > 0));
    Value.Set(GetFormattedAbilityValue(params.AbilityType, params.Value));
    if (AbilityActive || params.AbilityActive)
        Probability.SetLocalizedValue("forms-global-variableWithPercentage",
                                      std::round(params.Probability * 1000) / 10);
    else
        Probability.Set("-");
}

String FutureUnitAbilityContext::GetFormattedAbilityValue(SpecialAbilityTypeId type, double value) {
    if (type == SpecialAbilityTypeId::ArmoredOffUnitSpeedDeterminedByTroops)
        return Format("{0:0.#} {1}", value, Localized("forms-unitInfo-speedKmHour"));
    if (type == SpecialAbilityTypeId::ArtilleryOffBunkerResourcesRobbery)
        return FormatHelper::FormatNumber(value, 1000);
    return Localized("forms-global-variableWithPercentage", std::round(value * 1000) / 10);
}

/// Returns the special abilities that these troops have in such a battle.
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

/// Shows the abilities of the selected troops. The player can include troops that are already at the target.
void FutureAbilitiesContext::Set(const UserReadGuard& user, const TroopsFilterSettings& settings,
                                 SpecialAbilityEvent event, const Dictionary<int32_t, int64_t>& selected) {
    _event = event;
    _selected = selected;
    _additional = nullptr;
    const bool isDefence = event == SpecialAbilityEvent::OwnSectorDefence;
    if (isDefence)
        _additional = TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserAll, {});
    else if (settings.OrderId == TroopsOrderId::Reinforcement && settings.TargetId)
        _additional = TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserInOtherSector,
                                                            {.TargetId = settings.TargetId});
    AdditionalAbilitiesDescription.SetLocalizedValue(isDefence
                                                         ? "forms-troopsSending-futureUnits-includeOwn"
                                                         : "forms-troopsSending-futureUnits-includeReinforcements");
    AreAdditionalTroopsAvailable.Set(!_additional.IsNullOrEmpty());
    Show(user);
}

void FutureAbilitiesContext::Show(const UserReadGuard& user) {
    const auto troops =
        TroopsSendingHelper::AddTwoDictionaries(_selected, AreAdditionalAbilitiesIncluded ? _additional : nullptr);
    Abilities->Set(FutureUnitAbilityContext::GetSpecialAbilitiesParams(user, troops, _event));
}

void FutureAbilitiesContext::ClickReinforcementAbilitiesIncluded() {
    AreAdditionalAbilitiesIncluded.Set(!AreAdditionalAbilitiesIncluded);
    Show(AppModel::ReadUserOrUseCurrent());
}

}
