#include "screens/research/TechLevelsInfoContext.h"

#include "base/Register.h"
#include "model/config/SceneObjectType.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(TechLevelInfoItemContext, Context, FIELD(IsCurrentLevel), FIELD(Level), FIELD(Bonuses))
VANTREL_TYPE(TechLevelsInfoContext, FormContextBase, FIELD(BonusName), FIELD(Levels), FIELD(Description))

void TechLevelInfoItemContext::Set(const TechnologyLevel& level, TechnologyLevel previousLevel) {
    IsCurrentLevel.Set(level.IsCurrent);
    Level.SetLocalizedValue("forms-techLevelsInfo-level", level.Level);
    // The bonus for joint attacks can also announce what is new at a level, for example "1 more slot". For the previous
    // level, show only the size of the army, because nothing is new there.
    previousLevel.HidesWhatIsNew = true;
    auto previousBonuses = GetTechnologyBonuses(previousLevel);
    Bonuses->Set(GetTechnologyBonuses(level).Select([&](TechnologyBonus bonus) {
        const int32_t index = previousBonuses.FindIndex([&](const TechnologyBonus& previous) {
            return previous.Name == bonus.Name && previous.Resource == bonus.Resource;
        });
        const bool isNew = index < 0;
        if (isNew) return bonus;
        if (previousBonuses[index].Value != bonus.Value) bonus.Before = previousBonuses[index].Value;
        // Several bonuses can have the same name, for example one for each tier of the hero's items. They have the same
        // order at both levels. So remove each previous bonus after its comparison. The next bonus with this name is
        // then compared with the next previous one.
        previousBonuses.RemoveAt(index);
        return bonus;
    }));
}

/// Returns true if the technology is about a special ability or about reviving troops. Such technologies increase
/// attack or defence only at later levels.
static bool IsAboutAbilityOrRevival(const TechnologyTypeInfo& technology) {
    const auto first = technology.GetLevelInfo(1);
    const auto has = [](const auto& values) { return !values.IsNullOrEmpty(); };
    return has(technology.SpecialAbilityTypeIds) ||
           (first && (has(first->SpecialAbilityDefenceProbabilityBonusBySpecialAbilityTypeId) ||
                      has(first->SpecialAbilityOffenceProbabilityBonusBySpecialAbilityTypeId) ||
                      has(first->ResurrectionPriceDiscountByTroopsTypeId) ||
                      has(first->ResurrectionCapacityBonusByTroopsTypeId)));
}

void TechLevelsInfoContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Technologies().OnChanged); }

/// Lists the bonuses of all levels of a technology, and marks the level that the player has reached.
void TechLevelsInfoContext::Refresh(const UserReadGuard& user) {
    const auto& technology = NotEmptyState()->SceneObjectRef.Get(user);
    if (!technology) throw InvalidOperationException("TechLevelsInfoContext. CurrentState.SceneObjectRef is null.");
    const auto type = technology->Type();
    const auto& info = *type->TechnologyInfo;
    TitleText.Set(LocalizedText::TextOf(type->Name));

    const auto first = info.GetLevelInfo(1);
    BonusName.SetLocalizedValue(first && first->DynamicResourceMiningSpeedPerHour
                                    ? "forms-TechLevelsInfo-bonus-miningBonus"
                                    : "forms-buildingInfo-bonus");
    // Technologies for special abilities and for reviving troops don't increase attack or defence at their first
    // levels. Don't list "0%" for these levels.
    const bool hidesZero = IsAboutAbilityOrRevival(info);
    auto levels = List<TechnologyLevel>::New();
    for (int32_t level = 1; level <= info.LevelsCount(); ++level)
        levels.Add({.TypeId = type->Id,
                    .Level = level,
                    .Info = info.GetLevelInfo(level),
                    .IsCurrent = technology->Level() == level,
                    .HidesZeroBonus = hidesZero});
    Levels->Set(levels);
    // Only this technology has a text that explains its bonuses.
    if (TechnologyTypeId{type->Id} == TechnologyTypeId::FutureTechInfantrySpecialAbilityOffence)
        Description.SetLocalizedValue("forms-techLevelInfo-futureTechInfantrySpecialAbilityOffence-description");
    else
        Description.Set("");
}

}
