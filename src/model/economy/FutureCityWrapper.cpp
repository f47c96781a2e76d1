#include "model/economy/FutureCityWrapper.h"

#include <algorithm>
#include <span>

#include "base/Exception.h"
#include "base/HashSet.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTroopsMapData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/economy/UserFutureCityData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

VANTREL_USER_PART(FutureCityWrapper, FutureCityData)

using Ability = SpecialAbilityTypeId;

enum class Side { None, Offence, Defence };

struct Fight {
    Side OfPlayer;
    std::span<const Ability> Available;
};

// The special abilities that troops can use in each kind of fight.
static constexpr Ability SectorRaidAbilities[] = {
    Ability::InfantryOffSuddenAttack, Ability::ArmoredOffUnitSpeedDeterminedByTroops,
    Ability::ArtilleryOffBunkerResourcesRobbery, Ability::AirOffEnemyDefenceBuildingsWeakening};
static constexpr Ability TowerOccupationAbilities[] = {Ability::ArmoredOffUnitSpeedDeterminedByTroops,
                                                       Ability::AirOffEnemyDefenceBuildingsWeakening};
static constexpr Ability MineOrCityAttackAbilities[] = {Ability::ArmoredOffUnitSpeedDeterminedByTroops};
static constexpr Ability SectorReinforcementAbilities[] = {
    Ability::InfantryDefDefensiveBuildingsBonus, Ability::ArmoredDefInvulnerabilityAgainstMissiles,
    Ability::ArtilleryDefInvisibilityForRecon, Ability::AirDefFreeResurrection};
static constexpr Ability OwnSectorDefenceAbilities[] = {Ability::InfantryDefDefensiveBuildingsBonus,
                                                        Ability::ArtilleryDefInvisibilityForRecon,
                                                        Ability::ArmoredDefInvulnerabilityAgainstMissiles};
static constexpr Ability TowerReinforcementAbilities[] = {Ability::InfantryDefDefensiveBuildingsBonus,
                                                          Ability::ArtilleryDefInvisibilityForRecon,
                                                          Ability::AirDefFreeResurrection};
static constexpr Ability CityReinforcementAbilities[] = {Ability::ArtilleryDefInvisibilityForRecon,
                                                         Ability::AirDefFreeResurrection};
static constexpr Ability ReconAbilities[] = {Ability::ArtilleryDefInvisibilityForRecon};
static constexpr Ability MissilesOnSectorAbilities[] = {Ability::ArmoredDefInvulnerabilityAgainstMissiles};
static constexpr Ability MissilesOnReinforcementsAbilities[] = {Ability::ArmoredDefInvulnerabilityAgainstMissiles,
                                                                Ability::AirDefFreeResurrection};
// The special abilities that the reports of battles show. Abilities against scouts and missiles are left out.
static constexpr Ability ReportReinforcementAbilities[] = {Ability::InfantryDefDefensiveBuildingsBonus,
                                                           Ability::AirDefFreeResurrection};
static constexpr Ability ReportOwnDefenceAbilities[] = {Ability::InfantryDefDefensiveBuildingsBonus};
static constexpr Ability ReportCityReinforcementAbilities[] = {Ability::AirDefFreeResurrection};

/// Returns whether the player attacks or defends in this kind of fight, and which special abilities the player's troops
/// can use. Throws if `event` is `Unavailable`.
static Fight GetFight(SpecialAbilityEvent event) {
    using enum SpecialAbilityEvent;
    switch (event) {
    case SectorRaid: return {Side::Offence, SectorRaidAbilities};
    case TowerOccupation: return {Side::Offence, TowerOccupationAbilities};
    case DynamicMineOccupation:
    case DynamicMineAttack:
    case AllianceCityAttack: return {Side::Offence, MineOrCityAttackAbilities};
    case SectorReinforcement: return {Side::Defence, SectorReinforcementAbilities};
    case OwnSectorDefence: return {Side::Defence, OwnSectorDefenceAbilities};
    case TowerReinforcement: return {Side::Defence, TowerReinforcementAbilities};
    case AllianceCityReinforcement: return {Side::Defence, CityReinforcementAbilities};
    // Scouts count as defenders, because their special ability belongs to defensive troops.
    case SectorRecon:
    case TowerRecon:
    case AllianceCityRecon: return {Side::Defence, ReconAbilities};
    // No special ability works here. The screen lists the abilities of defenders, but as unavailable.
    case DynamicMineRecon:
    case DynamicMineReinforcement: return {Side::Defence, {}};
    case OwnSectorFireballed: return {Side::Defence, MissilesOnSectorAbilities};
    case OwnReinforcementsFireballed: return {Side::Defence, MissilesOnReinforcementsAbilities};
    case ReportSectorReinforcement:
    case ReportTowerReinforcement: return {Side::Defence, ReportReinforcementAbilities};
    case ReportOwnSectorDefence: return {Side::Defence, ReportOwnDefenceAbilities};
    case ReportAllianceCityReinforcement: return {Side::Defence, ReportCityReinforcementAbilities};
    // The screen lists no abilities at all.
    case FutureInfestation:
    case Bunker: return {Side::None, {}};
    case Unavailable: break;
    }
    throw ArgumentOutOfRangeException("event");
}

/// Returns all special abilities that troops can have on this side of a fight.
static std::span<const Ability> GetAbilities(Side side) {
    static constexpr Ability OffenceAbilities[] = {
        Ability::AirOffEnemyDefenceBuildingsWeakening, Ability::ArmoredOffUnitSpeedDeterminedByTroops,
        Ability::ArtilleryOffBunkerResourcesRobbery, Ability::InfantryOffSuddenAttack};
    static constexpr Ability DefenceAbilities[] = {
        Ability::AirDefFreeResurrection, Ability::ArmoredDefInvulnerabilityAgainstMissiles,
        Ability::ArtilleryDefInvisibilityForRecon, Ability::InfantryDefDefensiveBuildingsBonus};
    if (side == Side::None) return {};
    return side == Side::Offence ? OffenceAbilities : DefenceAbilities;
}

/// Returns the bonus that a technology gives to these troops. Bonuses for several types of troops aren't added up.
/// Instead, the first type that `troops` contains decides. If `troops` is null, returns the first bonus of all. Returns
/// 0 or null if there is no bonus.
template <class Bonus>
static Bonus FindBonus(const FutureCityWrapper::Counts& troops, const Dictionary<int32_t, Bonus>& bonusByTroopsId) {
    if (bonusByTroopsId)
        for (const auto& [typeId, bonus] : bonusByTroopsId)
            if (!troops || troops.ContainsKey(typeId)) return bonus;
    return Bonus();
}

/// Returns how much a technology at this level strengthens a special ability of the given troops. Returns 0 if the
/// technology doesn't influence the ability.
static double GetValue(Ability ability, const TechnologyLevelInfo& levelInfo, const FutureCityWrapper::Counts& troops) {
    switch (ability) {
    case Ability::InfantryOffSuddenAttack: {
        const auto suddenAttackBonus = FindBonus(troops, levelInfo.SuddenAttackTimeValuesByTroopsTypeId);
        return suddenAttackBonus ? suddenAttackBonus->Factor : 0;
    }
    case Ability::InfantryDefDefensiveBuildingsBonus:
        return FindBonus(troops, levelInfo.DefenceBuildingsBonusByTroopsTypeId);
    case Ability::ArmoredOffUnitSpeedDeterminedByTroops:
        return FindBonus(troops, levelInfo.UnitSpeedDeterminedByTroopsTypeId);
    case Ability::ArmoredDefInvulnerabilityAgainstMissiles:
        return FindBonus(troops, levelInfo.InvulnerabilityAgainstMissilesByTroopsTypeId);
    case Ability::ArtilleryOffBunkerResourcesRobbery:
        return FindBonus(troops, levelInfo.BunkerResourcesRobberyPercentByTroopsTypeId);
    case Ability::ArtilleryDefInvisibilityForRecon:
        return FindBonus(troops, levelInfo.InvisibilityForReconPercentByTroopsTypeId);
    case Ability::AirOffEnemyDefenceBuildingsWeakening:
        return FindBonus(troops, levelInfo.EnemyDefenceBuildingsWeakeningPercentByTroopsTypeId);
    case Ability::AirDefFreeResurrection: return FindBonus(troops, levelInfo.FreeResurrectionPercentByTroopsTypeId);
    }
    return 0;
}

bool FutureCityWrapper::HasData() const { return !!GameData().FutureCityData; }
bool FutureCityWrapper::FutureCityAvailable() const {
    return HasData() && GameData().FutureCityData->FutureCityAvailable;
}

List<SpecialAbilityTypeId> FutureCityWrapper::GetAvailableAbilities(SpecialAbilityEvent event) {
    return List<SpecialAbilityTypeId>(GetFight(event).Available);
}

/// The strength is 0 if no technology supports the ability.
FutureCityWrapper::ByAbility FutureCityWrapper::GetSpecialAbilitiesValues(SpecialAbilityEvent event,
                                                                          const Counts& troops) const {
    auto values = ByAbility::New();
    const auto abilities = GetAbilities(GetFight(event).OfPlayer);
    for (const auto ability : abilities) values.Set(ability, 0);
    for (const auto& type : StaticData::GetTechnologies())
        if (const auto levelInfo = GetUserTechnologyLevelInfo(*type))
            for (const auto ability : abilities) values[ability] += GetValue(ability, *levelInfo, troops);
    return values;
}

/// Returns which types of these troops have the special ability. The player's technologies decide this.
static HashSet<int32_t> GetTypesWithAbility(const FutureCityWrapper& futureCity, Ability ability,
                                            const FutureCityWrapper::Counts& troops) {
    auto typeIds = HashSet<int32_t>::New();
    for (const auto& type : StaticData::GetTechnologies()) {
        const auto& abilities = type->TechnologyInfo->SpecialAbilityTypeIds;
        if (!abilities || !abilities.Contains(static_cast<int32_t>(ability))) continue;
        const auto level = futureCity.GetUserTechnologyLevelInfo(*type);
        if (!level || !level->AffectedTroopsTypeIds) continue;
        for (const int32_t typeId : level->AffectedTroopsTypeIds)
            if (troops.ContainsKey(typeId)) typeIds.Add(typeId);
    }
    return typeIds;
}

/// Returns how much the player's technologies increase the probability of an ability. The keys of `bonusesByTechnology`
/// are the ids of technologies. Each value lists the bonuses for level 1, level 2 and so on. The dictionary can be
/// null.
static double GetProbabilityBonus(const TechnologyWrapper& technologies,
                                  const Dictionary<int32_t, List<double>>& bonusesByTechnology) {
    double sum = 0;
    if (bonusesByTechnology)
        for (const auto& [typeId, bonusByLevel] : bonusesByTechnology) {
            const auto technology = technologies.Find(typeId);
            const int32_t level = technology ? technology->Level() : 0;
            if (level >= 1 && level <= bonusByLevel.Count()) sum += bonusByLevel[level - 1];
        }
    return sum;
}

/// The probability is the share of the troops that have the ability, plus a bonus from technologies.
FutureCityWrapper::ByAbility FutureCityWrapper::GetSpecialAbilitiesProbabilities(const Counts& troops,
                                                                                 SpecialAbilityEvent event) const {
    auto probabilities = ByAbility::New();
    if (!troops) return probabilities;
    const auto fight = GetFight(event);
    const auto bonuses = fight.OfPlayer == Side::Offence ? StaticData::GetAllSpecialAbilityOffenceProbabilityBonuses()
                                                         : StaticData::GetAllSpecialAbilityDefenceProbabilityBonuses();
    // Troops without the ability reduce its probability. Robots are an exception, so leave them out of the total number
    // of troops.
    const auto totalCount =
        static_cast<double>(troops.Sum([](const auto& each) { return IsRobot(each.Key) ? int64_t() : each.Value; }));

    for (const auto ability : fight.Available) {
        const auto typeIds = GetTypesWithAbility(*this, ability, troops);
        if (typeIds.IsNullOrEmpty()) continue;
        const auto count = static_cast<double>(typeIds.Sum([&](int32_t typeId) { return troops[typeId]; }));
        const double share = totalCount < 1 ? 0 : count / totalCount;
        const double bonus = GetProbabilityBonus(
            Owner().Technologies(), bonuses ? bonuses.GetValueOrDefault(static_cast<int32_t>(ability)) : nullptr);
        // `troops` can contain a type with a count of 0. If no troops have the ability, the bonus from technologies
        // doesn't help.
        probabilities.Set(ability, share > 0 ? std::min(share + bonus, 1.0) : 0);
    }
    return probabilities;
}

Ref<const TechnologyLevelInfo> FutureCityWrapper::GetUserTechnologyLevelInfo(
    const SceneObjectType& technologyType) const {
    const auto technology = Owner().Technologies().Find(technologyType.Id);
    auto level = technology ? TechnologyWrapper::GetLevelInfo(*technology) : nullptr;
    return level ? level : technologyType.TechnologyInfo->DefaultLevelInfo;
}

bool FutureCityWrapper::IsRobot(int32_t troopsTypeId) {
    const auto& map = StaticData::Current()->TroopsMap;
    return map && map->Robots && map->Robots.Contains(troopsTypeId);
}

double FutureCityWrapper::GetResurrectionPriceDiscount(int32_t troopsTypeId) const {
    return Owner().Technologies().GetLevelInfos().Sum([&](const auto& level) {
        const auto& discounts = level->ResurrectionPriceDiscountByTroopsTypeId;
        return discounts ? discounts.GetValueOrDefault(troopsTypeId) : 0.0;
    });
}

void FutureCityWrapper::EnableFutureCity() {
    const auto& data = GameData().FutureCityData = New<UserFutureCityData>();
    data->FutureCityAvailable = true;
}

void FutureCityWrapper::UndoEnableFutureCity() { GameData().FutureCityData = nullptr; }

}
