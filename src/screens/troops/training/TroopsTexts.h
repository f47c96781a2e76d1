#pragma once

#include "base/String.h"
#include "base/TimeSpan.h"
#include "model/map/TroopsPowerParams.h"

namespace vantrel {

class SceneObjectType;
class UserReadGuard;
enum class TroopsGroupId : int32_t;
enum class TroopsOwnerType : int32_t;

/// What one of a kind of troops can do, with what the player's bonuses add: "120 (100 + 20)". Those of others are
/// unknown: "100 + ??".
class TroopsTexts {
public:
    using Owner = TroopsOwnerType;

    static String WithBonus(double base, double full, Owner owner, int32_t digits = 1);

    // Small bonuses are told by tenths in any case.
    static String GetAttackString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                  const TroopsPowerParams& params, int32_t digits = 0);
    static String GetReconString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                 const TroopsPowerParams& params, int32_t digits = 0);
    /// On average.
    static String GetDefenderString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                    const TroopsPowerParams& params);
    static String GetDefenderString(const UserReadGuard& user, const SceneObjectType& type, TroopsGroupId against,
                                    Owner owner, const TroopsPowerParams& params, int32_t digits);
    static String GetSpeedString(const UserReadGuard& user, const SceneObjectType& type, Owner owner);
    /// With the bonuses, but without telling what they add.
    static String GetShortSpeed(const UserReadGuard& user, const SceneObjectType& type, Owner owner);
    static String GetCapacityString(const UserReadGuard& user, const SceneObjectType& type, Owner owner);
    static String GetConsumptionString(const UserReadGuard& user, const SceneObjectType& type, Owner owner);

    /// How far the bar of such a value is filled, from 0 to 1. Weak troops differ as visibly as strong ones.
    static double GetProgress(double value, double most);

    /// Of one.
    static TimeSpan GetTrainingTime(const SceneObjectType& type);
    static TimeSpan GetTrainingTimeWithBonuses(const UserReadGuard& user, const SceneObjectType& type);
    /// Of an order. `isNext` when nothing is trained before it: a beginner's first troops are ready sooner.
    static TimeSpan GetOrderTime(const UserReadGuard& user, const SceneObjectType& type, int64_t count, bool isNext);
    /// Returns the question whether the player wants troops although their income can't support all of them. It names
    /// the number that the income can support.
    static String GetUpkeepQuestion(const UserReadGuard& user, int32_t typeId, int32_t count);
    static String GetTrainingTimeString(const UserReadGuard& user, const SceneObjectType& type, Owner owner);
};

}
