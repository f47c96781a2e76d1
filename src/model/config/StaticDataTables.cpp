#include "model/config/StaticData.h"

#include "base/GetOrCreate.h"
#include "base/Number.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticInventoryData.h"
#include "model/config/StaticKnownUsersData.h"
#include "model/config/StaticSkillData.h"
#include "model/config/StaticSlotData.h"
#include "model/config/StaticVipData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/config/TreeElement.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/map/RaidLocationType.h"
#include "model/market/LoyaltyProgramDay.h"
#include "model/player/Resources.h"

namespace vantrel {

namespace {

/// Creates the lookup tables of one part of the configuration. Does nothing if `part` is null. The parts are `const`,
/// because nothing may change them later. So this function must cast the `const` away.
template <class T, class... Args>
void Cache(const Ref<const T>& part, const Args&... args) {
    if (part) const_cast<T&>(*part).Cache(args...);
}

/// Some buildings give a group of troops more experience in battles. Stores the first such building for each group.
void AddExperienceBuilding(Dictionary<int32_t, int32_t>& buildingByGroup, const SceneObjectType& building) {
    if (!building.BuildingInfo->LevelInfos) return;
    for (const auto& levelInfo : building.BuildingInfo->LevelInfos)
        if (levelInfo->BattleExperienceBonusPercents)
            for (const auto& bonus : levelInfo->BattleExperienceBonusPercents)
                buildingByGroup.TryAdd(bonus.Key, building.Id);
}

using LevelBonuses = Dictionary<int32_t, double> TechnologyLevelInfo::*;

/// The special abilities of troops are only triggered with some probability, which technologies can raise. Adds the
/// bonuses of one technology to `table`. There, `table[ability][technology]` is a list with one bonus for each level of
/// the technology. `bonuses` selects the bonuses for attack or for defence.
void AddProbabilities(Dictionary<int32_t, Dictionary<int32_t, List<double>>>& table, const SceneObjectType& technology,
                      LevelBonuses bonuses) {
    const auto& levels = technology.TechnologyInfo->LevelInfos;
    if (!levels || !levels.Any([&](const auto& level) { return !((*level).*bonuses).IsNullOrEmpty(); })) return;
    for (int32_t i = 0; i < levels.Count(); ++i) {
        const auto& byAbility = (*levels[i]).*bonuses;
        if (!byAbility) continue;
        for (const auto& [ability, bonus] : byAbility) {
            auto& values = GetOrCreate(table, ability).GetOrAdd(technology.Id);
            if (!values) values = List<double>::OfSize(levels.Count());
            values[i] += bonus;
        }
    }
}

template <class Level>
Ref<const Level> LastLevel(const LeveledTypeInfo<Level>& info) {
    return info.GetLevelInfo(info.LevelsCount());
}

}

void StaticData::BuildTables(const StaticDataFeatures& features) {
    _usesDrawingMap = features.TechnologyToDrawingMap;
    BuildTypes();
    if (features.FutureCity) BuildFutureAbilityTables();
    if (features.TechnologyToDrawingMap && TechnologyIdToDrawingIdMap) {
        _technologyByDrawing = ById<int32_t>::New();
        for (const auto& [technology, drawing] : TechnologyIdToDrawingIdMap)
            _technologyByDrawing.Add(drawing, technology);
    }
    BuildCaravanLimits(features);
    BuildTechnologyTrees();
    if (features.Skills) BuildSkillsDependencies();
    BuildTroopsTables(features);
    if (RaidLocationStoryTypes) {
        _storyLocationTypeById = ById<Ref<const RaidLocationType>>::New();
        for (const auto& story : RaidLocationStoryTypes)
            if (story->RaidLocationTypes)
                for (const auto& type : story->RaidLocationTypes)
                    _storyLocationTypeById.Add(static_cast<int32_t>(type->Id), type);
    }
    if (features.Virality)
        if (const auto center = _typeById.GetValueOrDefault(BuildingTypeId::BuildingIdLogisticsCenter))
            _maxConstructionBlocks = center->SaleableInfo->LevelInfos.Sum(&SaleableLevelInfo::ConstructionBlockPrice);
    BuildTrainedTroops();
    if (features.TroopsLevels) BuildTroopsTiers();
    if (features.DailyReward && DailyRewardData) {
        const auto& days = DailyRewardData->NoviceProgramPrizeByDay;
        _loyaltyWeeks = days.Count(&LoyaltyProgramDay::IsSpecialDay);
        _loyaltyWeekDays = _loyaltyWeeks ? Divide(days.Count(), _loyaltyWeeks) : 0;
    }

    Cache(BlackMarketData);
    Cache(InventoryData);
    Cache(SlotData);
    Cache(DragonAbilitiesData);
    Cache(AllianceCityData);
    Cache(AllianceData->TacticsData);
    Cache(ExternalSlotsData);
    Cache(WisdomSkillsData, UserLevelData);
    Cache(GeneralsData);
}

/// Creates the table of all types, the list of technologies, and the table for GetMissilePower().
///
/// GetMissilePower() returns how well one unit of a troop type defends against missiles. Traps count with their highest
/// defence value, attacking troops with their attack value, and all other troops with their average defence value.
void StaticData::BuildTypes() {
    _typeById = SceneObjectTypes.ToDictionary(&SceneObjectType::Id);
    _technologies = SceneObjectTypes.Where(&SceneObjectType::IsTechnology);
    _missileDefenceByTroops = ById<double>::New();
    for (const auto& type : SceneObjectTypes) {
        if (!type->IsTroop()) continue;
        const auto level = type->TroopsInfo->Stats();
        if (!level || !level->BattleParameters) continue;
        const auto& battle = *level->BattleParameters;
        double defence = 0;
        if (type->TroopsInfo->IsTrap())
            defence = battle.GetTopDefence();
        else if (type->TroopsInfo->KindId == TroopsKindId::Attacking)
            defence = battle.Attack;
        else
            defence = battle.GetAverageDefence();
        _missileDefenceByTroops.Add(type->Id, defence);
    }
}

/// Creates the tables for the special abilities of troops from the future city. `_offenceProbabilities` and
/// `_defenceProbabilities` say how much technologies raise the probability of an ability, and are filled here. The
/// other tables stay empty until BuildTroopsTables() calls AddFutureAbilities() for each technology.
void StaticData::BuildFutureAbilityTables() {
    _abilitiesByTroops = ById<HashSet<int32_t>>::New();
    _technologiesByAbility = ById<HashSet<int32_t>>::New();
    _resurrectionDiscountTechnologies = ById<HashSet<int32_t>>::New();
    _resurrectionCapacityTechnologies = ById<HashSet<int32_t>>::New();
    _offenceProbabilities = ById<ById<List<double>>>::New();
    _defenceProbabilities = ById<ById<List<double>>>::New();
    for (const auto& technology : _technologies) {
        AddProbabilities(_offenceProbabilities, *technology,
                         &TechnologyLevelInfo::SpecialAbilityOffenceProbabilityBonusBySpecialAbilityTypeId);
        AddProbabilities(_defenceProbabilities, *technology,
                         &TechnologyLevelInfo::SpecialAbilityDefenceProbabilityBonusBySpecialAbilityTypeId);
    }
}

/// Computes how many caravans a player can have at most, and how much one caravan can carry at most. For this, all
/// buildings, technologies and boosts that improve caravans are counted with their highest level.
void StaticData::BuildCaravanLimits(const StaticDataFeatures& features) {
    double capacityPercent = 0;
    for (const auto& type : SceneObjectTypes) {
        if (!type->SaleableInfo) continue;  // the player can't get it
        // Buildings without a limit would make the result infinite, so leave them out.
        const int32_t maxBuildings = type->SaleableInfo->Limit;
        if (type->BuildingInfo && maxBuildings != SaleableTypeInfo::NoLimit)
            if (const auto lastLevelInfo = LastLevel(*type->BuildingInfo)) {
                capacityPercent +=
                    static_cast<double>(lastLevelInfo->CaravanCapacityPercent.value_or(0)) * maxBuildings;
                _maxCaravanQuantity += lastLevelInfo->CaravanQuantity.value_or(0) * maxBuildings;
            }
        if (type->TechnologyInfo)
            if (const auto lastLevelInfo = LastLevel(*type->TechnologyInfo)) {
                capacityPercent += lastLevelInfo->CaravanCapacityPercent.value_or(0);
                _maxCaravanQuantity += lastLevelInfo->CaravanQuantity.value_or(0);
            }
    }
    capacityPercent += KnownUsersData->MaxCaravansCapacityBoost;
    if (features.Vip && !VipData->VipLevels.IsNullOrEmpty())
        capacityPercent += VipData->VipLevels.Last()->CaravanCapacityBonus;
    _maxCaravanCapacity = CaravanCapacity * (1 + capacityPercent / 100);
}

/// Creates the list of technologies for each tree, because the research screen shows one tree at a time.
///
/// Also creates `_protoCrystalsTechnologies`. Some technologies require a drawing, which the player puts together from
/// parts. Missing parts can be bought. The list contains the technologies for which these parts cost black crystals.
void StaticData::BuildTechnologyTrees() {
    _technologiesByTree = ById<List<Ref<const TreeElement>>>::New();
    if (!TechnologyTreeData) return;
    _protoCrystalsTechnologies = List<int32_t>::New();
    for (const auto& element : TechnologyTreeData) {
        const auto drawing = GetDrawingForTechnology(element->TypeId);
        const auto price = drawing && drawing->DrawingInfo ? drawing->DrawingInfo->PricePerPart : nullptr;
        if (price && price->BlackCrystals > 0) _protoCrystalsTechnologies.Add(element->TypeId);
    }
    for (const auto tree :
         {TechnologyTreeId::Battle, TechnologyTreeId::Economy, TechnologyTreeId::Castle, TechnologyTreeId::Hero})
        _technologiesByTree.Add(static_cast<int32_t>(tree), TechnologyTreeData.Where([tree](const auto& element) {
            return element->TechnologyTreeId == tree;
        }));
}

/// Creates `_skillsDependencies`. For each skill, it lists the other skills that require this skill, and the level that
/// this skill must have.
void StaticData::BuildSkillsDependencies() {
    _skillsDependencies = ById<List<SkillDependency>>::New();
    if (!SkillData || !SkillData->SkillTypes) return;
    for (const auto& skill : SkillData->SkillTypes) _skillsDependencies.Add(skill->Id, List<SkillDependency>::New());
    for (const auto& dependent : SkillData->SkillTypes) {
        if (!dependent->RequiredSkills) continue;
        auto seenSkillIds = HashSet<int32_t>::New();
        for (const auto& required : dependent->RequiredSkills) {
            auto* const dependencies = _skillsDependencies.Find(required->SkillTypeId);
            if (!dependencies) continue;  // there is no skill with this id
            // If the configuration lists a required skill twice, use only the first entry.
            const bool isFirst = seenSkillIds.Add(required->SkillTypeId);
            if (isFirst) dependencies->Add({dependent->Id, required->RequiredLevel});
        }
    }
}

/// Creates the tables about troops and traps. They contain the group of each type, and the technologies and buildings
/// that improve it. They also contain its power points, which the player gets in tournaments for training these troops.
void StaticData::BuildTroopsTables(const StaticDataFeatures& features) {
    _upgradeTechnologyByTroops = ById<int32_t>::New();
    _groupByTroops = ById<int32_t>::New();
    _upgradeBuildingByGroup = ById<int32_t>::New();
    _powerPointsByTroops = ById<double>::New();
    _powerTechnologyByTrap = ById<Ref<const SceneObjectType>>::New();
    _speedTechnologyByTrap = ById<Ref<const SceneObjectType>>::New();
    _countTechnologyByTrap = ById<Ref<const SceneObjectType>>::New();
    const auto traps =
        SceneObjectTypes.Where([](const auto& type) { return type->IsTroop() && type->TroopsInfo->IsTrap(); })
            .Select(&SceneObjectType::Id);
    for (const auto& type : SceneObjectTypes) {
        if (type->IsTechnology()) AddTechnology(type, traps, features.FutureCity);
        if (type->IsTroop()) {
            const auto& info = *type->TroopsInfo;
            _groupByTroops.Add(type->Id, static_cast<int32_t>(info.GroupId));
            // Only the kinds `Attacking`, `Defensive` and `Recon` have power points. They have the lowest values of the
            // enum.
            const bool hasPowerPoints = info.KindId <= TroopsKindId::Recon;
            if (const auto levelInfo = info.Stats(); levelInfo && hasPowerPoints)
                _powerPointsByTroops.Add(type->Id, info.KindId == TroopsKindId::Attacking ? levelInfo->AttackPoints
                                                                                          : levelInfo->DefencePoints);
        }
        if (features.TroopsLevels && type->IsBuilding()) AddExperienceBuilding(_upgradeBuildingByGroup, *type);
    }
}

/// Adds a technology to the tables that say which technology improves a trap or a type of troops. Screens show this to
/// the player. The first level of the technology already says what the technology improves. `traps` contains the ids of
/// all traps. If `futureCity` is true, also fills the tables of special abilities.
void StaticData::AddTechnology(const Ref<const SceneObjectType>& technology, const List<int32_t>& traps,
                               bool futureCity) {
    const auto level = technology->TechnologyInfo->GetLevelInfo(1);
    if (!level) return;
    // The keys of `bonuses` are the types of traps and troops that the technology improves. Stores the technology in
    // `table`, with the type of the trap as the key. If there are several traps, uses only the first one.
    const auto addTrap = [&](const Dictionary<int32_t, int32_t>& bonuses, ById<Ref<const SceneObjectType>>& table) {
        if (!bonuses) return;
        const int32_t trapIndex = traps.FindIndex([&](int32_t id) { return bonuses.ContainsKey(id); });
        if (trapIndex >= 0) table.Set(traps[trapIndex], technology);
    };
    addTrap(level->TroopsBonus, _powerTechnologyByTrap);
    addTrap(level->TroopsConstructionSpeedBonus, _speedTechnologyByTrap);
    addTrap(level->TroopsMaxCountBonus, _countTechnologyByTrap);

    bool improvesTroops =
        level->ResurrectionCapacityBonusByTroopsTypeId || level->ResurrectionPriceDiscountByTroopsTypeId;
    for (const auto* bonuses : {&level->TroopsBonus, &level->TroopsAttackBonus, &level->TroopsDefBonus,
                                &level->TroopsConstructionSpeedBonus, &level->TroopsCreditsConsumptionBonus,
                                &level->TroopsMoveSpeedBonus}) {
        if (!*bonuses) continue;
        improvesTroops = true;
        for (const auto& bonus : *bonuses) _upgradeTechnologyByTroops.TryAdd(bonus.Key, technology->Id);
    }
    if (improvesTroops && futureCity) AddFutureAbilities(*technology);
}

/// Some technologies give special abilities to troops, such as a sudden attack. Adds the abilities of one technology to
/// the tables. Also adds the technology to the tables for the resurrection of lost troops, if it makes the resurrection
/// cheaper or allows more troops to be resurrected.
void StaticData::AddFutureAbilities(const SceneObjectType& technology) {
    using Ability = SpecialAbilityTypeId;
    const auto addTechnology = [&](ById<HashSet<int32_t>>& table, const auto& byTroops) {
        if (!byTroops) return;
        for (const auto& entry : byTroops) GetOrCreate(table, entry.Key).Add(technology.Id);
    };
    for (const auto& levelInfo : technology.TechnologyInfo->LevelInfos) {
        const auto addAbility = [&](Ability ability, const auto& byTroops) {
            if (!byTroops) return;
            for (const auto& entry : byTroops) {
                GetOrCreate(_abilitiesByTroops, entry.Key).Add(static_cast<int32_t>(ability));
                GetOrCreate(_technologiesByAbility, static_cast<int32_t>(ability)).Add(technology.Id);
            }
        };
        addAbility(Ability::InfantryOffSuddenAttack, levelInfo->SuddenAttackTimeValuesByTroopsTypeId);
        addAbility(Ability::InfantryDefDefensiveBuildingsBonus, levelInfo->DefenceBuildingsBonusByTroopsTypeId);
        addAbility(Ability::ArmoredOffUnitSpeedDeterminedByTroops, levelInfo->UnitSpeedDeterminedByTroopsTypeId);
        addAbility(Ability::ArmoredDefInvulnerabilityAgainstMissiles,
                   levelInfo->InvulnerabilityAgainstMissilesByTroopsTypeId);
        addAbility(Ability::ArtilleryOffBunkerResourcesRobbery, levelInfo->BunkerResourcesRobberyPercentByTroopsTypeId);
        addAbility(Ability::ArtilleryDefInvisibilityForRecon, levelInfo->InvisibilityForReconPercentByTroopsTypeId);
        addAbility(Ability::AirOffEnemyDefenceBuildingsWeakening,
                   levelInfo->EnemyDefenceBuildingsWeakeningPercentByTroopsTypeId);
        addAbility(Ability::AirDefFreeResurrection, levelInfo->FreeResurrectionPercentByTroopsTypeId);
        addTechnology(_resurrectionDiscountTechnologies, levelInfo->ResurrectionPriceDiscountByTroopsTypeId);
        addTechnology(_resurrectionCapacityTechnologies, levelInfo->ResurrectionCapacityBonusByTroopsTypeId);
    }
}

/// Creates the tables that say which troops a building trains, and which buildings train a type of troops. A building
/// can train different troops on each level. So the list of a building has one type for each level, or 0 if the
/// building trains nothing on this level.
void StaticData::BuildTrainedTroops() {
    _troopsByBuilding = ById<List<int32_t>>::New();
    _buildingsByTroops = ById<List<int32_t>>::New();
    for (const auto& type : SceneObjectTypes) {
        if (!type->IsBuilding() || !type->BuildingInfo->LevelInfos) continue;
        const auto& levels = type->BuildingInfo->LevelInfos;
        if (!levels.Any([](const auto& level) { return level->TroopsTypeId.has_value(); })) continue;
        const auto troops = levels.Select([](const auto& level) { return level->TroopsTypeId.value_or(0); });
        _troopsByBuilding.Add(type->Id, troops);
        for (const int32_t troopsTypeId : troops) {
            if (troopsTypeId <= 0) continue;  // the building trains nothing on this level
            auto& buildings = GetOrCreate(_buildingsByTroops, troopsTypeId);
            if (!buildings.Contains(type->Id)) buildings.Add(type->Id);
        }
    }
}

/// Creates the tables of troop tiers. A tier is a group of troops that gain experience and rise in rank together.
void StaticData::BuildTroopsTiers() {
    _tierById = ById<Ref<const TroopsTier>>::New();
    _tierByTroops = ById<int32_t>::New();
    _tierTroopsByGroup = ById<List<int32_t>>::New();
    if (!TroopsTiersData || !TroopsTiersData->TroopsTiers) return;
    for (const auto& tier : TroopsTiersData->TroopsTiers) {
        const auto tierId = static_cast<int32_t>(tier->Id);
        _tierById.Add(tierId, tier);
        if (!tier->AffectedTroopsTypeIds) continue;
        for (const int32_t troopsTypeId : tier->AffectedTroopsTypeIds) {
            _tierByTroops.Add(troopsTypeId, tierId);
            const auto group = TroopsTypeIdExtensions::ToRegular(_typeById[troopsTypeId]->TroopsInfo->GroupId);
            GetOrCreate(_tierTroopsByGroup, static_cast<int32_t>(group)).Add(troopsTypeId);
        }
    }
}

}
