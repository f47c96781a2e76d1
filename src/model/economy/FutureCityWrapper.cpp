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

/// Returns on which side the player fights in this kind of battle, and which special abilities troops can use there.
static Fight GetFight(SpecialAbilityEvent event) {
    static constexpr Ability raid[] = {
        Ability::InfantryOffSuddenAttack, Ability::ArmoredOffUnitSpeedDeterminedByTroops,
        Ability::ArtilleryOffBunkerResourcesRobbery, Ability::AirOffEnemyDefenceBuildingsWeakening};
    static constexpr Ability tower[] = {Ability::ArmoredOffUnitSpeedDeterminedByTroops,
                                        Ability::AirOffEnemyDefenceBuildingsWeakening};
    static constexpr Ability reinforcement[] = {
        Ability::InfantryDefDefensiveBuildingsBonus, Ability::ArmoredDefInvulnerabilityAgainstMissiles,
        Ability::ArtilleryDefInvisibilityForRecon, Ability::AirDefFreeResurrection};
    static constexpr Ability ownSector[] = {Ability::InfantryDefDefensiveBuildingsBonus,
                                            Ability::ArtilleryDefInvisibilityForRecon,
                                            Ability::ArmoredDefInvulnerabilityAgainstMissiles};
    static constexpr Ability towerReinforcement[] = {Ability::InfantryDefDefensiveBuildingsBonus,
                                                     Ability::ArtilleryDefInvisibilityForRecon,
                                                     Ability::AirDefFreeResurrection};
    static constexpr Ability missiles[] = {Ability::ArmoredDefInvulnerabilityAgainstMissiles,
                                           Ability::AirDefFreeResurrection};
    static constexpr Ability report[] = {Ability::InfantryDefDefensiveBuildingsBonus, Ability::AirDefFreeResurrection};
    const std::span speed(tower, 1), recon(towerReinforcement + 1, 1), city(towerReinforcement + 1, 2);

    using enum SpecialAbilityEvent;
    switch (event) {
        case SectorRaid: return {Side::Offence, raid};
        case TowerOccupation: return {Side::Offence, tower};
        case DynamicMineOccupation:
        case DynamicMineAttack:
        case AllianceCityAttack: return {Side::Offence, speed};
        case SectorReinforcement: return {Side::Defence, reinforcement};
        case OwnSectorDefence: return {Side::Defence, ownSector};
        case TowerReinforcement: return {Side::Defence, towerReinforcement};
        case AllianceCityReinforcement: return {Side::Defence, city};
        case SectorRecon:
        case TowerRecon:
        case AllianceCityRecon: return {Side::Defence, recon};
        case DynamicMineRecon:
        case DynamicMineReinforcement: return {Side::Defence, {}};
        case OwnSectorFireballed: return {Side::Defence, std::span(missiles, 1)};
        case OwnReinforcementsFireballed: return {Side::Defence, missiles};
        case ReportSectorReinforcement:
        case ReportTowerReinforcement: return {Side::Defence, report};
        case ReportOwnSectorDefence: return {Side::Defence, std::span(report, 1)};
        case ReportAllianceCityReinforcement: return {Side::Defence, std::span(report + 1, 1)};
        case FutureInfestation:
        case Bunker: return {Side::None, {}};
        case Unavailable: break;
    }
    throw ArgumentOutOfRangeException("event");
}

/// Returns the special abilities that attackers or defenders can have.
static std::span<const Ability> GetAbilities(Side side) {
    static constexpr Ability offence[] = {
        Ability::AirOffEnemyDefenceBuildingsWeakening, Ability::ArmoredOffUnitSpeedDeterminedByTroops,
        Ability::ArtilleryOffBunkerResourcesRobbery, Ability::InfantryOffSuddenAttack};
    static constexpr Ability defence[] = {
        Ability::AirDefFreeResurrection, Ability::ArmoredDefInvulnerabilityAgainstMissiles,
        Ability::ArtilleryDefInvisibilityForRecon, Ability::InfantryDefDefensiveBuildingsBonus};
    if (side == Side::None) return {};
    return side == Side::Offence ? offence : defence;
}

/// Returns the bonus of the first troop type in `troops` that has one. If `troops` is null, all types count.
template <class Bonus>
static Bonus FindBonus(const FutureCityWrapper::Counts& troops, const Dictionary<int32_t, Bonus>& bonusByTroopsId) {
    if (bonusByTroopsId)
        for (const auto& [typeId, bonus] : bonusByTroopsId)
            if (!troops || troops.ContainsKey(typeId)) return bonus;
    return Bonus();
}

/// Returns how much a level of a technology adds to this ability. Only bonuses for the given troops count.
static double GetValue(Ability ability, const TechnologyLevelInfo& levelInfo, const FutureCityWrapper::Counts& troops) {
    switch (ability) {
        case Ability::InfantryOffSuddenAttack: {
            const auto suddenAttackBonus = FindBonus(troops, levelInfo.SuddenAttackTimeValuesByTroopsTypeId);
            return suddenAttackBonus ? suddenAttackBonus->Coef : 0;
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

bool FutureCityWrapperReadOnly::HasData() const { return !!GameData().FutureCityData; }
bool FutureCityWrapperReadOnly::FutureCityAvailable() const {
    return HasData() && GameData().FutureCityData->FutureCityAvailable;
}

List<SpecialAbilityTypeId> FutureCityWrapperReadOnly::GetAvailableAbilities(SpecialAbilityEvent event) {
    return List<SpecialAbilityTypeId>(GetFight(event).Available);
}

/// Returns the strength of each special ability that the player's troops can have in this fight. Only troops of the
/// city of the future have such abilities, and technologies make them stronger.
FutureCityWrapperReadOnly::ByAbility FutureCityWrapperReadOnly::GetSpecialAbilitiesValues(SpecialAbilityEvent event,
                                                                                          const Counts& troops) const {
    auto values = ByAbility::New();
    const auto abilities = GetAbilities(GetFight(event).OfPlayer);
    for (const auto ability : abilities) values.Set(ability, 0);
    for (const auto& type : StaticData::GetTechnologies())
        if (const auto levelInfo = GetUserTechnologyLevelInfo(*type))
            for (const auto ability : abilities) values[ability] += GetValue(ability, *levelInfo, troops);
    return values;
}

/// Returns the probability of each special ability in this fight, from 0 to 1. An ability is more probable if more of
/// the troops have it. Technologies add a bonus.
FutureCityWrapperReadOnly::ByAbility FutureCityWrapperReadOnly::GetSpecialAbilitiesProbabilities(
    const Counts& troops, SpecialAbilityEvent event) const {
    auto probabilities = ByAbility::New();
    if (!troops) return probabilities;
    const auto fight = GetFight(event);
    const auto bonuses = fight.OfPlayer == Side::Offence ? StaticData::GetAllSpecialAbilityOffenceProbabilityBonuses()
                                                         : StaticData::GetAllSpecialAbilityDefenceProbabilityBonuses();
    const auto totalCount =
        static_cast<double>(troops.Sum([](const auto& each) { return IsRobot(each.Key) ? int64_t() : each.Value; }));

    for (const auto ability : fight.Available) {
        const auto id = static_cast<int32_t>(ability);
        auto affectedTypeIds = HashSet<int32_t>::New();
        for (const auto& type : StaticData::GetTechnologies()) {
            const auto& abilities = type->TechnologyInfo->SpecialAbilityTypeIds;
            const auto level = abilities && abilities.Contains(id) ? GetUserTechnologyLevelInfo(*type) : nullptr;
            if (!level || !level->AffectedTroopsTypeIds) continue;
            for (const int32_t typeId : level->AffectedTroopsTypeIds)
                if (troops.ContainsKey(typeId)) affectedTypeIds.Add(typeId);
        }
        if (affectedTypeIds.IsNullOrEmpty()) continue;

        const auto share =
            totalCount < 1
                ? 0
                : static_cast<double>(affectedTypeIds.Sum([&](int32_t typeId) { return troops[typeId]; })) / totalCount;
        double bonus = 0;
        if (const auto bonusesByTechnology = bonuses ? bonuses.GetValueOrDefault(id) : nullptr)
            for (const auto& [typeId, bonusByLevel] : bonusesByTechnology) {
                const auto technology = Owner().Technologies().Find(typeId);
                const int32_t level = technology ? technology->Level() : 0;
                if (level >= 1 && level <= bonusByLevel.Count()) bonus += bonusByLevel[level - 1];
            }
        probabilities.Set(ability, share > 0 ? std::min(share + bonus, 1.0) : 0);
    }
    return probabilities;
}

Ref<const TechnologyLevelInfo> FutureCityWrapperReadOnly::GetUserTechnologyLevelInfo(
    const SceneObjectType& technologyType) const {
    const auto technology = Owner().Technologies().Find(technologyType.Id);
    auto level = technology ? TechnologyWrapperReadOnly::GetLevelInfo(*technology) : nullptr;
    return level ? level : technologyType.TechnologyInfo->DefaultLevelInfo;
}

bool FutureCityWrapperReadOnly::IsRobot(int32_t troopsTypeId) {
    const auto& map = StaticData::Current()->TroopsMap;
    return map && map->Robots && map->Robots.Contains(troopsTypeId);
}

double FutureCityWrapperReadOnly::GetResurrectionPriceDiscountPercent(int32_t troopsTypeId) const {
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
