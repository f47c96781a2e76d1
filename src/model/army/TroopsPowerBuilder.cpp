#include "model/army/TroopsPowerBuilder.h"

#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/army/Troops.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"

namespace vantrel {

namespace {

using StatsByGroup = Dictionary<int32_t, Ref<TroopsStats>>;

void Add(StatsByGroup& stats, TroopsGroupId groupId, int64_t count, double power) {
    if (!stats) stats = StatsByGroup::New();
    auto& group = stats.GetOrAdd(static_cast<int32_t>(groupId));
    if (!group) group = New<TroopsStats>();
    group->Count += count;
    group->Power += power;
}

StatsByGroup NewPowerStatsByGroups() {
    StatsByGroup stats;
    for (const auto groupId :
         {TroopsGroupId::Infantry, TroopsGroupId::Armoured, TroopsGroupId::Artillery, TroopsGroupId::Aerospace})
        Add(stats, groupId, 0, 0);
    return stats;
}

/// Returns the spying power of a single unit, or 0 if the unit isn't a spy. The numbers are fixed and don't depend on
/// the configuration. Mutants have more power than the regular form of a unit.
double GetReconPower(int32_t typeId) {
    const auto getPower = [typeId](double regularPower, TroopsTypeId mutantType) {
        const bool isMutant = typeId == static_cast<int32_t>(mutantType);
        return isMutant ? regularPower * StaticData::Current()->MutantPowerFactor : regularPower;
    };
    switch (static_cast<TroopsTypeId>(TroopsTypeIdExtensions::ToRegular(typeId))) {
    case TroopsTypeId::AirUnit1: return getPower(30, TroopsTypeId::AirUnit1Mutant);
    case TroopsTypeId::IncubatorUnit3: return getPower(30, TroopsTypeId::IncubatorUnit3Mutant);
    case TroopsTypeId::IncubatorUnit1: return getPower(43, TroopsTypeId::IncubatorUnit1Mutant);
    default: return typeId == static_cast<int32_t>(TroopsTypeId::StrategyUnit1) ? 80 : 0;
    }
}

}

/// Returns the total power of the troops for attack, defence and spying, for each group of troops. The power contains
/// no bonuses.
Ref<AllianceUserTroopsStats> TroopsPowerBuilder::CalcTroopsPowerByGroup(const Troops& troops) {
    const auto stats = New<AllianceUserTroopsStats>();
    stats->AttackPowerByGroup = NewPowerStatsByGroups();
    stats->DefensivePowerByGroup = NewPowerStatsByGroups();
    stats->IntelligencePowerByGroup = NewPowerStatsByGroups();
    if (troops.IsEmpty()) return stats;

    // Normally, all troops have both attack power and defence power. If this setting is on, troops of the kind
    // `Attacking` count only for the attack, and troops of the kind `Defensive` only for the defence. This doesn't
    // apply to troops of the future city.
    const bool isSeparate = Features()->Unit->SeparateDefenceAttackTroops;
    for (const auto& [typeId, count] : troops.CountByType) {
        const auto type = StaticData::GetObjectType(typeId);
        const auto levelInfo = type && type->IsTroop() ? type->TroopsInfo->Stats() : nullptr;
        if (!levelInfo || !levelInfo->BattleParameters) continue;
        const auto kind = type->TroopsInfo->KindId;
        const auto unitCount = static_cast<double>(count);
        if (kind == TroopsKindId::Recon) {
            // The server's statistics count the power of the attacking spy `IncubatorUnit3` separately from the power
            // of other spies. So do the same here.
            const bool isAttackingSpy =
                TroopsTypeIdExtensions::ToRegular(typeId) == static_cast<int32_t>(TroopsTypeId::IncubatorUnit3);
            Add(isAttackingSpy ? stats->AttackingIntelligencePowerByGroup : stats->IntelligencePowerByGroup,
                TroopsGroupId::Aerospace, count, GetReconPower(typeId) * unitCount);
            continue;
        }
        if (kind != TroopsKindId::Attacking && kind != TroopsKindId::Defensive) continue;
        const auto groupId = TroopsTypeIdExtensions::ToRegular(type->TroopsInfo->GroupId);
        const bool isInBoth = !isSeparate || type->TroopsInfo->IsFutureTroop();
        if (isInBoth || kind == TroopsKindId::Attacking)
            Add(stats->AttackPowerByGroup, groupId, count, levelInfo->BattleParameters->Attack * unitCount);
        if (isInBoth || kind == TroopsKindId::Defensive)
            Add(stats->DefensivePowerByGroup, groupId, count,
                levelInfo->BattleParameters->GetAverageDefence() * unitCount);
    }
    return stats;
}

}
