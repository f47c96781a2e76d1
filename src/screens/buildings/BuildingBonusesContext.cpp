#include "screens/buildings/BuildingBonusesContext.h"

#include "base/Register.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "screens/rewards/TrophyKinds.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(BuildingBonusContext, Context,
    FIELD(IsResource), FIELD(ResourceType), FIELD(Kind), FIELD(Name), FIELD(Current), FIELD(Next))
VANTREL_TYPE(BuildingBonusesContext, Context, FIELD(Bonuses), FIELD(Title))
VANTREL_TYPE(BuildingLevelContext, Context, FIELD(Level), FIELD(IsCurrentLevel), FIELD(Bonuses))
VANTREL_TYPE(BuildingLevelsInfoContext, FormContextBase, FIELD(Levels))

static constexpr const char* None = "-";

/// Adds the name of the resource to bonuses that would have the same name otherwise.
static void NameResources(List<BuildingBonusContext::Values>& bonuses) {
    for (auto& bonus : bonuses) {
        const bool isUnique =
            bonuses.Count([&](const auto& other) { return other.Current.Type == bonus.Current.Type; }) == 1;
        if (bonus.Current.Resource && !isUnique) bonus.NamedAfter = BonusNaming::BonusAndResource;
    }
}

void BuildingBonusContext::Set(const Values& values) {
    const auto& bonus = values.Current;
    IsResource.Set(bonus.Resource.has_value());
    ResourceType.Set(bonus.Resource ? static_cast<int32_t>(*bonus.Resource) : 0);
    Kind.Set(bonus.Type);
    const auto resourceName = [&] {
        return Localized(TrophyKind::Of(TrophyTypes::Resources).NameKey(ResourceType));
    };
    switch (values.NamedAfter) {
    case BonusNaming::Bonus: Name.Set(bonus.Name()); break;
    case BonusNaming::Resource: Name.Set(resourceName()); break;
    case BonusNaming::BonusAndResource: Name.SetFormat("{0}: {1}", bonus.Name(), resourceName()); break;
    }
    Current.Set(bonus.Value);
    Next.Set(values.Next);
}

/// Shows the bonuses of the building with their values at the current and at the next level. "-" means that a level
/// doesn't have the bonus. A value is "" if its level doesn't exist.
void BuildingBonusesContext::Set(const UserReadGuard& user, const SceneObject& building) {
    const bool isBuilt = building.IsBuilt(), hasNext = building.Level() < building.MaxLevel();
    const auto getBonuses = [&](bool exists, int32_t level) {
        return exists ? GetBuildingBonuses(user, *building.Type(), level) : List<BuildingBonus>::New();
    };
    auto rows = getBonuses(isBuilt, building.Level()).Select([&](const BuildingBonus& bonus) {
        return BuildingBonusContext::Values{bonus, hasNext ? None : ""};
    });
    // Add the values of the next level to the rows. Bonuses that start at the next level get new rows.
    for (const auto& next : getBonuses(hasNext, building.Level() + 1)) {
        const int32_t rowIndex = rows.FindIndex([&](const auto& row) { return row.Current.IsSameKind(next); });
        if (rowIndex >= 0)
            rows[rowIndex].Next = next.Value;
        else
            rows.Add({{next.Type, next.Resource, isBuilt ? None : ""}, next.Value});
    }
    // Skip bonuses that neither level has.
    const auto isNone = [&](const String& value) { return value == "" || value == None; };
    auto shownRows = rows.Where([&](const auto& row) { return !isNone(row.Current.Value) || !isNone(row.Next); });
    NameResources(shownRows);
    // If the building has the same bonus for several resources, the title names the bonus once for all of them.
    const bool haveOneName = shownRows.Count() > 1 && shownRows.All([&](const auto& row) {
        return row.NamedAfter == BonusNaming::BonusAndResource && row.Current.Type == shownRows[0].Current.Type;
    });
    if (haveOneName)
        for (auto& row : shownRows) row.NamedAfter = BonusNaming::Resource;
    Bonuses->Set(shownRows.OrderBy([](const auto& row) { return row.Current.Type; }));
    if (haveOneName)
        Title.Set(shownRows[0].Current.Name());
    else if (!hasNext)
        Title.SetLocalizedValue(shownRows.IsNullOrEmpty() ? "" : "controls-buildingInfoControl-bonuses-currentValue");
    else
        Title.SetLocalizedValue(isBuilt ? "controls-buildingInfoControl-bonuses-afterUpgrade"
                                        : "controls-buildingInfoControl-bonuses-afterBuilt");
}

void BuildingLevelContext::Set(const Values& values) {
    Level.SetLocalizedValue("forms-buildingLevelsInfo-level", values.Level);
    IsCurrentLevel.Set(values.IsCurrent);
    auto rows = values.Bonuses.Select([](const BuildingBonus& bonus) { return BuildingBonusContext::Values{bonus}; });
    NameResources(rows);
    Bonuses->Set(rows);
}

void BuildingLevelsInfoContext::Subscribe(const UserReadGuard& user) {
    if (const auto& building = NotEmptyState()->SceneObjectRef.Get(user))
        Subscriber.Enable(building->ConstructionInfo->Constructible().OnLevelChanged);
}

/// Shows a row with bonuses for each level of the building.
void BuildingLevelsInfoContext::Refresh(const UserReadGuard& user) {
    const auto& building = NotEmptyState()->SceneObjectRef.Get(user);
    if (!building) return;
    TitleText.Set(CurrentState->TitleText);
    // Collect the bonuses that at least one level has. Bonuses that have the value "-" at all levels aren't shown.
    auto bonusesOfAllLevels = List<BuildingBonus>::New();
    for (int32_t level = 1; level <= building->MaxLevel(); ++level)
        bonusesOfAllLevels.AddRange(
            GetBuildingBonuses(user, *building->Type(), level).Where([](const BuildingBonus& bonus) {
                return bonus.Value != None;
            }));
    auto levels = List<BuildingLevelContext::Values>::New();
    auto previousBonuses = List<BuildingBonus>::New();
    for (int32_t level = 1; level <= building->MaxLevel(); ++level) {
        const auto levelBonuses = GetBuildingBonuses(user, *building->Type(), level);
        const auto isShown = [&](const BuildingBonus& bonus) {
            // Show the bonus "new troops go to the bunker automatically" only at the first level that has it.
            if (bonus.MovesTroopsToBunker() && previousBonuses.Contains(bonus)) return false;
            return bonusesOfAllLevels.Any([&](const BuildingBonus& anyBonus) { return anyBonus.IsSameKind(bonus); });
        };
        levels.Add({level, level == building->Level(), levelBonuses.Where(isShown)});
        previousBonuses = levelBonuses;
    }
    Levels->Set(levels);
}

}
