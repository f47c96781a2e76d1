#pragma once

#include "base/String.h"
#include "base/TimeSpan.h"
#include "model/army/TroopsPowerParams.h"

namespace vantrel {

class SceneObjectType;
class UserReadGuard;
enum class TroopsGroupId : int32_t;
enum class TroopsOwnerType : int32_t;

/// Formats the values of one unit of a troop type, together with the player's bonuses, for example "120 (100 + 20)".
/// The bonuses of other players aren't known, so their values look like "100 + ??".
class TroopsTexts {
public:
    using Owner = TroopsOwnerType;

    static String WithBonus(double base, double full, Owner owner, int32_t digits = 1);
    /// Returns the value, rounded down to a whole number.
    static String Whole(double value);

    // `GetAttackString` returns the attack, and `GetReconString` the reconnaissance. Small bonuses are always shown
    // with one decimal place.
    static String GetAttackString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                  const TroopsPowerParams& params, int32_t digits = 0);
    static String GetReconString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                 const TroopsPowerParams& params, int32_t digits = 0);
    /// Troops defend themselves better against some groups of troops than against others. Returns the average defence
    /// against all groups.
    static String GetDefenderString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                    const TroopsPowerParams& params);
    static String GetDefenderString(const UserReadGuard& user, const SceneObjectType& type, TroopsGroupId against,
                                    Owner owner, const TroopsPowerParams& params, int32_t digits);
    static String GetSpeedString(const UserReadGuard& user, const SceneObjectType& type, Owner owner);
    /// Returns the speed including bonuses, without showing the bonuses separately.
    static String GetShortSpeed(const UserReadGuard& user, const SceneObjectType& type, Owner owner);
    static String GetCapacityString(const UserReadGuard& user, const SceneObjectType& type, Owner owner);
    static String GetConsumptionString(const UserReadGuard& user, const SceneObjectType& type, Owner owner);

    /// Returns the length of the bar for a value, from 0 to 1. The scale isn't linear, so that differences between weak
    /// troops are visible too.
    static double GetProgress(double value, double highestValue);

    /// Returns the time for training one unit.
    static TimeSpan GetTrainingTime(const SceneObjectType& type);
    static TimeSpan GetTrainingTimeWithBonuses(const UserReadGuard& user, const SceneObjectType& type);
    /// Returns the time for training `count` troops. Set `isNext` to true if no other troops are in the queue. Then a
    /// beginner's first troops need only a few seconds.
    static TimeSpan GetOrderTime(const UserReadGuard& user, const SceneObjectType& type, int64_t count, bool isNext);
    /// Returns a question for players whose income can't pay the upkeep of `count` new troops. It asks whether to train
    /// them anyway.
    static String GetUpkeepQuestion(const UserReadGuard& user, int32_t typeId, int32_t count);
    static String GetTrainingTimeString(const UserReadGuard& user, const SceneObjectType& type, Owner owner);
};

}
