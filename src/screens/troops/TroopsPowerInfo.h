#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "model/map/TroopsPowerParams.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class BattleResult;
class UserReadGuard;

/// What troops are measured with; absent ones count without bonuses of the place.
struct TroopsPower {
    TroopsPowerParams AttackParams = {}, DefParams = {}, ReconParams = {};

    /// Of the player's side of a fight.
    static TroopsPower GetPowerParams(const UserReadGuard& user, const BattleResult& result);
};

/// How strong troops are, all together.
struct TroopsPowerInfo {
    using Counts = Dictionary<int32_t, int64_t>;

    int64_t Count = 0;
    double Attack = 0;
    double Defence = 0;
    double Recon = 0;

    TroopsPowerInfo& operator+=(const TroopsPowerInfo& other) noexcept;

    // Of one type; what isn't troops has none. The first one: by the configuration alone.
    static TroopsPowerInfo GetPureTroopPowerInfo(const SceneObjectType& type, int64_t count);
    static TroopsPowerInfo GetTroopPowerInfo(const UserReadGuard& user, const SceneObjectType& type, int64_t count,
                                             const TroopsPower& power);
    // Of all, with what strategic units add if wanted. The counts may be absent.
    static TroopsPowerInfo GetPureTroopsPowerInfo(const UserReadGuard& user, const Counts& troops,
                                                  bool isStrategyBonusIncluded);
    static TroopsPowerInfo GetTroopsPowerInfo(const UserReadGuard& user, const Counts& troops,
                                              bool isStrategyBonusIncluded, const TroopsPower& power);

private:
    static TroopsPowerInfo GetStrategyBonus(const UserReadGuard& user, const SceneObjectType& type,
                                            const Counts& troops, int64_t count, const TroopsPower& power);
    /// Only for what troops of the type are there for.
    static TroopsPowerInfo ForKind(const SceneObjectType& type, double attack, double defence, double recon);
};

}
