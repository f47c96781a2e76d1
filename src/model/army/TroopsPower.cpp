// Computes how strong troops are.

#include "base/Number.h"
#include "core/Locator.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GemWrapper.h"
#include "model/heroes/GeneralExtensions.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/map/IgnoreBonusTroopsService.h"
#include "model/map/LocationWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserWrapper.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

// Finds the battle values of a type by way of the stats in its troops info. The result is null if
// the type has no troops info, no stats or no battle parameters, so callers must test it before
// they read a value. The pure power methods below turn this null into a power of 0.
static Ref<const BattleParameters> ParametersOf(const SceneObjectType& type) {
    const auto level = type.TroopsInfo ? type.TroopsInfo->Stats() : nullptr;
    return level ? level->BattleParameters : nullptr;
}

/// Returns how well these troops defend against each group of attackers, or null if the type has no defence values.
static List<Ref<const DefenceItem>> DefenceOf(const SceneObjectType& type) {
    const auto parameters = ParametersOf(type);
    return parameters ? parameters->Defence : nullptr;
}

double TroopsWrapper::GetPureAttackPower(const SceneObjectType& type) {
    const auto parameters = ParametersOf(type);
    return parameters ? parameters->Attack : 0;
}

// `groupId` is the group of the attackers, not the group that `type` belongs to.
double TroopsWrapper::GetPureDefenderPower(const SceneObjectType& type, TroopsGroupId groupId) {
    const auto parameters = ParametersOf(type);
    return parameters ? parameters->GetDefence(groupId) : 0;
}

double TroopsWrapper::GetPureAverageDefenderPower(const SceneObjectType& type) {
    const auto parameters = ParametersOf(type);
    return parameters ? parameters->GetAverageDefence() : 0;
}

// Multiplies the average defence of each type by its count, so 10 soldiers with 6 and 5 soldiers
// with 4 give 80. The kind of the troops isn't tested, so attackers count with their defence
// values too. Ids that the static data doesn't know are skipped. The sum isn't rounded, unlike in
// `GetPureTroopsPower`.
double TroopsWrapper::GetPureAverageDefenderPower(const Troops& troops) {
    double power = 0;
    for (const auto& [typeId, count] : troops.CountByType)
        if (const auto type = StaticData::GetObjectType(typeId))
            power += GetPureAverageDefenderPower(*type) * static_cast<double>(count);
    return power;
}

double TroopsWrapper::GetPureReconPower(const SceneObjectType& type) {
    if (!type.TroopsInfo || type.TroopsInfo->KindId != TroopsKindId::Recon) return 0;
    // The configuration has no member for the power of spies. It stores this power as their fourth defence value.
    constexpr int32_t ReconPowerIndex = 3;
    const auto defence = DefenceOf(type);
    // Index 3 needs at least four entries. A shorter or null list gives 0 instead of a read past
    // its end.
    return defence && defence.Count() > ReconPowerIndex ? defence[ReconPowerIndex]->Defence : 0;
}

// The caller chooses which value counts, and this may differ from the type's own kind: `Defensive`
// gives the average defence of an attacker. `Recon` gives 0 for such a type, because
// `GetPureReconPower` tests the type's own kind again.
double TroopsWrapper::GetPureTroopPower(TroopsKindId usedKindId, const SceneObjectType& type) {
    switch (usedKindId) {
    case TroopsKindId::Attacking: return GetPureAttackPower(type);
    case TroopsKindId::Defensive: return GetPureAverageDefenderPower(type);
    case TroopsKindId::Recon: return GetPureReconPower(type);
    default: return 0;
    }
}

// Uses the type's own kind, so an attacker counts only with its attack and a defender only with
// its average defence.
double TroopsWrapper::GetPureTroopPower(const SceneObjectType& type) {
    return type.TroopsInfo ? GetPureTroopPower(type.TroopsInfo->KindId, type) : 0;
}

// An unknown id gives 0, so one such entry leaves the rest of a sum over many types intact.
double TroopsWrapper::GetPureTroopPower(int32_t typeId) {
    const auto type = StaticData::GetObjectType(typeId);
    return type ? GetPureTroopPower(*type) : 0;
}

double TroopsWrapper::GetPureTroopsPower(const Counts& countByType) {
    double power = 0;
    if (countByType)
        for (const auto& [typeId, count] : countByType) power += GetPureTroopPower(typeId) * static_cast<double>(count);
    // Only the total is rounded. Rounding each product would lose fractions: three types with 0.4
    // each give 1.2 and so 1, not 0.
    return RoundHalfToEven(power);
}

/// Increases the power by two bonuses in percent. The bonuses are multiplied, not added: two bonuses of 50 percent
/// increase the power by 125 percent.
static double WithBonuses(double power, double bonus, double generalsBonus) {
    // A power of 100 with bonuses of 20 and 10 becomes 100 * (1.2 * 1.1) = 132, while adding them
    // would give 130. Two bonuses of 0 leave the power as it is, which is how troops without
    // bonuses keep their pure power.
    return power * ((bonus / 100 + 1) * (generalsBonus / 100 + 1));
}

double TroopsWrapper::GetAttackPower(const SceneObjectType& type, const Params& params) const {
    return WithBonuses(GetPureAttackPower(type), GetAttackPowerBonus(type, params),
                       GetGeneralsAttackPowerBonus(type, params));
}

// The group of the attackers matters twice: it selects the pure defence value and the gem bonus.
// The bonus from generals is the same for all groups.
double TroopsWrapper::GetDefenderPower(const SceneObjectType& type, TroopsGroupId groupId, const Params& params) const {
    return WithBonuses(GetPureDefenderPower(type, groupId), GetDefenderPowerBonus(type, groupId, params),
                       GetGeneralsDefenderPowerBonus(type, params));
}

double TroopsWrapper::GetAverageDefenderPower(const SceneObjectType& type, const Params& params) const {
    const auto defence = DefenceOf(type);
    if (defence.IsNullOrEmpty()) return 0;
    // Bonuses are applied to each group before averaging, since the gem bonus may differ between
    // groups. Defences of 10 and 20 with bonuses of 50 and 0 percent give (15 + 20) / 2 = 17.5.
    // Raising the average of 15 by the average bonus of 25 percent would give 18.75. The test for
    // an empty list above also prevents a division by zero.
    return defence.Sum([&](const auto& item) { return GetDefenderPower(type, item->TroopsGroupId, params); }) /
           defence.Count();
}

double TroopsWrapper::GetReconPower(const SceneObjectType& type, const Params& params) const {
    const double power = GetPureReconPower(type);
    // Bonuses only multiply, so a power of 0 stays 0 and the many bonus lookups can be skipped.
    return power == 0 ? 0
                      : WithBonuses(power, GetReconPowerBonus(type, params), GetGeneralsReconPowerBonus(type, params));
}

/// Returns the power of one soldier with all bonuses. `usedKindId` says whether the soldier attacks, defends or spies.
/// Returns 0 if the type isn't a type of troops.
double TroopsWrapper::GetTroopPower(TroopsKindId usedKindId, const SceneObjectType& type, const Params& params) const {
    if (!type.IsTroop()) return 0;
    switch (usedKindId) {
    case TroopsKindId::Attacking: return GetAttackPower(type, params);
    case TroopsKindId::Defensive: return GetAverageDefenderPower(type, params);
    case TroopsKindId::Recon: return GetReconPower(type, params);
    default: return 0;
    }
}

double TroopsWrapper::GetTroopPower(const SceneObjectType& type, const Params& params) const {
    // `IsTroop` has to be tested first, because the kind is read through `TroopsInfo` without a
    // null check. This relies on `IsTroop` being false for types without troops info.
    return type.IsTroop() ? GetTroopPower(type.TroopsInfo->KindId, type, params) : 0;
}

// Takes three sets of parameters because one army can mix kinds, and a bonus that applies to its
// attackers needn't apply to its defenders or spies. Each type is rated by its own kind and with
// the set for that kind.
double TroopsWrapper::GetTroopsPower(const Troops& troops, const Params& attackParams, const Params& defParams,
                                     const Params& reconParams) const {
    double power = 0;
    for (const auto& [typeId, count] : troops.CountByType) {
        const auto type = StaticData::GetObjectType(typeId);
        if (!type || !type->IsTroop()) continue;
        const auto kind = type->TroopsInfo->KindId;
        // Kinds other than the three also end up with the set for spies, but `GetTroopPower`
        // returns 0 for them, so this choice doesn't affect the sum.
        const Params* params = &reconParams;
        if (kind == TroopsKindId::Attacking) params = &attackParams;
        if (kind == TroopsKindId::Defensive) params = &defParams;
        power += GetTroopPower(kind, *type, *params) * static_cast<double>(count);
    }
    return RoundHalfToEven(power);
}

/// Returns true for the few types of troops whose power never changes through bonuses, for example universal missiles.
static bool HasNoBonuses(const SceneObjectType& type) { return Service<IIgnoreBonusTroopsService>()->IsIgnored(type); }

/// Returns by how many percent the player's bonuses increase the power of attackers or spies (`isRecon`). Both get the
/// same bonuses, but only attackers get the bonus of their tier. A tier is a group of troop types that rise in level
/// together.
double TroopsWrapper::GetAttackBonuses(const SceneObjectType& type, const Params& params, bool isRecon) const {
    // The methods for the generals' bonuses make the same test. Both are needed, because
    // `WithBonuses` takes the two percentages separately and either one would change the power.
    if (HasNoBonuses(type)) return 0;
    // `tier` is null for spies and can also be null for attackers without level info. The sum
    // below counts both cases as 0.
    const auto tier = isRecon ? nullptr : Owner().TroopsLevels().GetLevelInfoByTroopsId(type.Id);
    const auto& alliance = Owner().Alliance();
    // All these sources are added up before they are applied: 10 percent from technologies and 5
    // percent from gems give 15 percent. Only the bonus from generals is multiplied with this sum,
    // in `WithBonuses`. Moving a source from one side to the other would therefore change the
    // result. The last two terms count only if the caller has set their flags in `params`.
    return Owner().Technologies().GetTechnologiesAttackBonus(type.Id) +
           alliance.City().Technology().GetAttackBonuses(type) +
           alliance.Tactics().GetAttackBonus(type) +
           Owner().Stats().GetAllianceAchievementAttackBonus() +
           Owner().Vip().GetAttackBonus() +
           Owner().Gem().GetTroopsBonusAttack(type) +
           Owner().Inventory().GetAttackPowerBonus(type.Id) +
           Owner().Effect().GetAttackPowerBonus() +
           Owner().Sector().GetTroopsAttackBonus(type.Id) +
           Owner().Sector().GetTroopsAttackBonusGlobal() +
           Owner().ExternalBuildings().GetTroopsAttackBonus(type.Id) +
           Owner().Wisdom().GetTroopsAttackBonus(type, params.HasBonus(TroopsBonusType::TowerBonus),
                                                params.HasBonus(TroopsBonusType::AllianceCityBonus)) +
           Owner().Character().GetAttackBonus(type.Id) +
           (tier ? tier->AttackBonus : 0) +
           (params.HasBonus(TroopsBonusType::VipAllianceCityAttack) ? Owner().Vip().GetAttackBonusOnCities() : 0) +
           (params.HasBonus(TroopsBonusType::VipTowerAttack) ? Owner().Vip().GetAttackBonusOnTowers() : 0);
}

/// Returns the sum of all bonuses that raise the defence of these troops, in percent. `gemBonus` is the bonus from
/// gems, which the caller computes because it depends on the type of the attackers.
double TroopsWrapper::GetDefenceBonuses(const SceneObjectType& type, const Params& params, double gemBonus) const {
    if (HasNoBonuses(type)) return 0;
    // Unlike in `GetAttackBonuses`, spies get the bonus of their tier here too.
    const auto tier = Owner().TroopsLevels().GetLevelInfoByTroopsId(type.Id);
    const auto& alliance = Owner().Alliance();
    // Part of this sum depends on `params.Location`, so the same troops can have a different
    // defence in another place. The attack bonuses don't use the location.
    return Owner().Technologies().GetTechnologiesDefenceBonus(type.Id) +
           alliance.City().Technology().GetDefenceBonus(type) +
           alliance.Tactics().GetDefenceBonus(type) +
           Owner().Stats().GetAllianceAchievementDefenceBonus() +
           Owner().Vip().GetDefenceBonus() +
           Owner().Inventory().GetDefencePowerBonus(type.Id) +
           Owner().Effect().GetDefencePowerBonus() +
           gemBonus +
           LocationWrapper::GetTowerDefenceBonus(params.Location, type) +
           Owner().Sector().GetTroopsDefenceBonus(type.Id) +
           Owner().Sector().GetTroopsDefenceBonusGlobal() +
           Owner().ExternalBuildings().GetTroopsDefenceBonus(type.Id) +
           Owner().Wisdom().GetTroopsDefenceBonus(type, params.HasBonus(TroopsBonusType::TowerBonus),
                                                 params.HasBonus(TroopsBonusType::AllianceCityBonus)) +
           Owner().Character().GetDefenceBonus(type.Id) +
           (tier ? tier->DefenceBonus : 0) +
           (params.HasBonus(TroopsBonusType::VipSectorDefenceBonus) ? Owner().Vip().GetDefenceBonusOnSector() : 0) +
           (params.HasBonus(TroopsBonusType::VipDynamicMineDefenceBonus) ? Owner().Vip().GetDefenceBonusOnDynamicMines()
                                                                         : 0);
}

double TroopsWrapper::GetAttackPowerBonus(const SceneObjectType& type, const Params& params) const {
    return GetAttackBonuses(type, params, /*isRecon=*/false);
}

double TroopsWrapper::GetDefenderPowerBonus(const SceneObjectType& type, TroopsGroupId groupId,
                                            const Params& params) const {
    // The gem bonus is looked up before `GetDefenceBonuses` tests for troops without bonuses, and
    // is dropped for those.
    return GetDefenceBonuses(type, params, Owner().Gem().GetTroopsBonusDefence(type, groupId));
}

// Gives one percentage for all groups of attackers. `GetAverageDefenderPower` doesn't use it, but
// asks for the bonus of each group.
double TroopsWrapper::GetAverageDefenderPowerBonus(const SceneObjectType& type, const Params& params) const {
    return GetDefenceBonuses(type, params, Owner().Gem().GetTroopsBonusDefenceAverage(type));
}

double TroopsWrapper::GetReconPowerBonus(const SceneObjectType& type, const Params& params) const {
    return GetAttackBonuses(type, params, /*isRecon=*/true);
}

// Adds up the percentages of the generals who travel with the unit and whose type passes
// `isUseful`, so generals with 10 and 15 percent give 25. The others count as 0. The test gets
// only the type id, which lets callers pass either a plain function or a lambda.
template <class Test>
double TroopsWrapper::GetUnitGeneralsPower(const SceneObjectType& type, const Params& params, Test isUseful) const {
    if (!params.UnitGenerals) return 0;
    return params.UnitGenerals.Sum([&](const auto& general) {
        return isUseful(general->TypeId) ? Owner().Generals().GetGeneralPower(type, *general) : 0.0;
    });
}

// Only generals who travel with the unit count here. `ActiveGeneralsBonus` has no effect on the
// attack, unlike on defence and spying.
double TroopsWrapper::GetGeneralsAttackPowerBonus(const SceneObjectType& type, const Params& params) const {
    return HasNoBonuses(type) ? 0 : GetUnitGeneralsPower(type, params, &GeneralExtensions::IsAttacking);
}

double TroopsWrapper::GetGeneralsDefenderPowerBonus(const SceneObjectType& type, const Params& params) const {
    if (HasNoBonuses(type)) return 0;
    const bool withActive = params.HasBonus(TroopsBonusType::ActiveGeneralsBonus);
    // The bonus from active generals is added to that of the travelling ones, not multiplied with
    // it: 20 and 10 percent give 30.
    return (withActive ? Owner().Generals().GetDefencePower(type) : 0) +
           GetUnitGeneralsPower(type, params, &GeneralExtensions::IsDefensive);
}

/// Returns by how many percent generals make these spies stronger. Only generals of the type `SpyAttackDefenceGeneral1`
/// help spies. Adds up the bonuses of the generals who travel with the spies. If `params` contains
/// `ActiveGeneralsBonus`, also adds the bonus of the best general who is active in the player's base.
double TroopsWrapper::GetGeneralsReconPowerBonus(const SceneObjectType& type, const Params& params) const {
    if (HasNoBonuses(type)) return 0;
    const bool withActive = params.HasBonus(TroopsBonusType::ActiveGeneralsBonus);
    return (withActive ? Owner().Generals().GetReconPower(type) : 0) +
           GetUnitGeneralsPower(type, params, [](GeneralTypeId typeId) {
               return typeId == GeneralTypeId::SpyAttackDefenceGeneral1;
           });
}

static bool IsTrap(const SceneObjectType& type) { return type.TroopsInfo && type.TroopsInfo->IsTrap(); }

// Traps count with their top defence value, not with the average that defenders use. Any type that
// isn't a trap gives 0.
double TroopsWrapper::GetTrapPowerPure(const SceneObjectType& type) {
    const auto parameters = ParametersOf(type);
    return IsTrap(type) && parameters ? parameters->GetTopDefence() : 0;
}

double TroopsWrapper::GetTrapBonus(const SceneObjectType& type) const {
    if (!IsTrap(type)) return 0;
    // Technologies are the only source of bonuses for traps. The pointer to a member tells the
    // shared lookup which field of a technology level to read.
    return Owner().Technologies().GetTroopsBonus(&TechnologyLevelInfo::TroopsBonus, type.Id);
}

double TroopsWrapper::GetTrapPower(const SceneObjectType& type) const {
    // A trap with a pure power of 40 and a bonus of 25 percent gets 40 * 1.25 = 50. No test for
    // traps is needed here, because the pure power of other types is already 0.
    return GetTrapPowerPure(type) * ((GetTrapBonus(type) + 100) / 100);
}

}
