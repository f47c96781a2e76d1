#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "model/army/TroopsPowerParams.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class BattleResult;
class UserReadGuard;

/// The bonuses from generals, locations and the VIP status for calculating the power of troops. Empty parameters mean
/// that the troops get none of these bonuses.
struct TroopsPower {
    TroopsPowerParams AttackParams = {}, DefParams = {}, ReconParams = {};

    /// Returns the bonuses of the player's side in a battle.
    static TroopsPower GetPowerParams(const UserReadGuard& user, const BattleResult& result);
};

/// The total power of a group of troops.
struct TroopsPowerInfo {
    using Counts = Dictionary<int32_t, int64_t>;

    int64_t Count = 0;
    double Attack = 0;
    double Defence = 0;
    double Recon = 0;

    TroopsPowerInfo& operator+=(const TroopsPowerInfo& other) noexcept;

    // The next two functions return the power of troops of one type, or 0 for types that aren't troops.
    // `GetPureTroopPowerInfo` ignores all bonuses.
    static TroopsPowerInfo GetPureTroopPowerInfo(const SceneObjectType& type, int64_t count);
    static TroopsPowerInfo GetTroopPowerInfo(const UserReadGuard& user, const SceneObjectType& type, int64_t count,
                                             const TroopsPower& power);
    // The next two functions return the total power of several types. If `isStrategyBonusIncluded` is true, the bonuses
    // from strategic troops are added. `troops` can be null.
    static TroopsPowerInfo GetPureTroopsPowerInfo(const UserReadGuard& user, const Counts& troops,
                                                  bool isStrategyBonusIncluded);
    static TroopsPowerInfo GetTroopsPowerInfo(const UserReadGuard& user, const Counts& troops,
                                              bool isStrategyBonusIncluded, const TroopsPower& power);

private:
    static TroopsPowerInfo GetStrategyBonus(const UserReadGuard& user, const SceneObjectType& type,
                                            const Counts& troops, int64_t count, const TroopsPower& power);
    /// Keeps only the main power of this type of troops, for example only the defence of defensive troops.
    static TroopsPowerInfo ForKind(const SceneObjectType& type, double attack, double defence, double recon);
};

}
