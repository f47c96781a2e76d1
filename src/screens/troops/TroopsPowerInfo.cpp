#include "screens/troops/TroopsPowerInfo.h"

#include "core/AppModel.h"
#include "model/army/BattleResult.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/player/UserReadGuard.h"
#include "screens/troops/TroopsParametersHelper.h"

namespace vantrel {

/// An attacker gets the bonuses for attacks and reconnaissance, and a defender gets the bonuses for the defence. Troops
/// in an outpost get no bonuses. The generals who led the troops aren't included.
TroopsPower TroopsPower::GetPowerParams(const UserReadGuard& user, const BattleResult& result) {
    using Helper = TroopsParametersHelper;
    TroopsPower power;
    const Helper::Generals noGenerals;
    const auto order = result.AttackerTroopsOrder;
    if (result.AttackerUserId == AppModel::UserId()) {
        power.AttackParams =
            Helper::GetAttackPowerParams(user, order, result.SectorUserId, result.SectorTypeId, noGenerals);
        power.ReconParams =
            Helper::GetReconPowerParams(user, order, result.SectorUserId, result.SectorTypeId, noGenerals);
    } else if (!result.ExternalSlotResult) {
        constexpr auto DefendingOrder = TroopsOrderId::Reinforcement;
        power.DefParams = Helper::GetDefencePowerParams(user, DefendingOrder, result.SectorUserId, result.SectorTypeId,
                                                        noGenerals);
    }
    return power;
}

TroopsPowerInfo& TroopsPowerInfo::operator+=(const TroopsPowerInfo& other) noexcept {
    Count += other.Count;
    Attack += other.Attack;
    Defence += other.Defence;
    Recon += other.Recon;
    return *this;
}

/// Scouts have no attack. A trap has several defence values, and the highest one is used.
TroopsPowerInfo TroopsPowerInfo::GetPureTroopPowerInfo(const SceneObjectType& type, int64_t count) {
    using Troops = TroopsWrapper;
    if (!type.TroopsInfo) return {};
    const auto number = static_cast<double>(count);
    const bool canAttack = type.TroopsInfo->KindId != TroopsKindId::Recon;
    const double attack = canAttack ? Troops::GetPureTroopPower(TroopsKindId::Attacking, type) : 0;
    const double defence = type.TroopsInfo->IsTrap() ? Troops::GetTrapPowerPure(type)
                                                     : Troops::GetPureTroopPower(TroopsKindId::Defensive, type);
    const double recon = Troops::GetPureTroopPower(TroopsKindId::Recon, type);
    return {.Count = count, .Attack = attack * number, .Defence = defence * number, .Recon = recon * number};
}

/// Returns the power of `count` troops of one type with the player's bonuses. `power` contains the bonuses.
TroopsPowerInfo TroopsPowerInfo::GetTroopPowerInfo(const UserReadGuard& user, const SceneObjectType& type,
                                                   int64_t count, const TroopsPower& power) {
    if (!type.TroopsInfo) return {};
    const auto& troops = user.Troops();
    const auto number = static_cast<double>(count);
    const double defence =
        type.TroopsInfo->IsTrap() ? troops.GetTrapPower(type) : troops.GetAverageDefenderPower(type, power.DefParams);
    return {count, troops.GetAttackPower(type, power.AttackParams) * number, defence * number,
            troops.GetReconPower(type, power.ReconParams) * number};
}

TroopsPowerInfo TroopsPowerInfo::GetPureTroopsPowerInfo(const UserReadGuard& user, const Counts& troops,
                                                        bool isStrategyBonusIncluded) {
    TroopsPowerInfo sum;
    if (!troops) return sum;
    for (const auto& [typeId, count] : troops) {
        const auto type = StaticData::GetObjectType(typeId);
        if (!type) continue;
        sum += GetPureTroopPowerInfo(*type, count);
        if (isStrategyBonusIncluded) sum += GetStrategyBonus(user, *type, troops, count, {});
    }
    return sum;
}

/// Returns the power of all given troops with the player's bonuses. `power` contains the bonuses.
TroopsPowerInfo TroopsPowerInfo::GetTroopsPowerInfo(const UserReadGuard& user, const Counts& troops,
                                                    bool isStrategyBonusIncluded, const TroopsPower& power) {
    TroopsPowerInfo sum;
    if (!troops) return sum;
    for (const auto& [typeId, count] : troops) {
        const auto type = StaticData::GetObjectType(typeId);
        if (!type) continue;
        sum += GetTroopPowerInfo(user, *type, count, power);
        if (isStrategyBonusIncluded) sum += GetStrategyBonus(user, *type, troops, count, power);
    }
    return sum;
}

/// Strategic troops support other troops, which makes these stronger. Returns the power that `count` strategic troops
/// of one type add in this way. Returns 0 for all other types. `troops` contains the whole army, because the bonus
/// depends on which troops can be supported. `power` contains the generals, who increase the bonus.
TroopsPowerInfo TroopsPowerInfo::GetStrategyBonus(const UserReadGuard& user, const SceneObjectType& type,
                                                  const Counts& troops, int64_t count, const TroopsPower& power) {
    if (!type.TroopsInfo || !type.TroopsInfo->IsStrategy()) return {};
    const auto& army = user.Troops();
    const double bonus = army.GetStrategyCurrentBonus(type, army.GetStrategyExistingSupportGroup(type, troops, count));
    return ForKind(type, bonus * (1 + army.GetGeneralsAttackPowerBonus(type, power.AttackParams) / 100),
                   bonus * (1 + army.GetGeneralsDefenderPowerBonus(type, power.DefParams) / 100),
                   bonus * (1 + army.GetGeneralsReconPowerBonus(type, power.ReconParams) / 100));
}

TroopsPowerInfo TroopsPowerInfo::ForKind(const SceneObjectType& type, double attack, double defence, double recon) {
    switch (type.TroopsInfo->KindId) {
    case TroopsKindId::Attacking: return {.Attack = attack};
    case TroopsKindId::Defensive: return {.Defence = defence};
    case TroopsKindId::Recon: return {.Recon = recon};
    default: return {};
    }
}

}
