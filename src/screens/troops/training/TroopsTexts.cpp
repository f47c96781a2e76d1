#include "screens/troops/training/TroopsTexts.h"

#include <algorithm>
#include <cmath>

#include "base/Number.h"
#include "core/AppModel.h"
#include "core/MathHelper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/player/ConstructionData.h"
#include "model/player/NEvent.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "screens/forms/TroopsStates.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

using Owner = TroopsOwnerType;

static String FormatNumber(double value) { return Format(AppModel::GetCurrentCulture(), "{0}", value); }

/// Rounds down to `digits` decimal places.
static double RoundDownTo(double value, int32_t digits = 1) {
    constexpr double CalculationError = 1e-6;  // for example, 119.9999999 must become 120
    return MathHelper::RoundToLower(value + CalculationError, digits);
}

/// Formats a value with its bonus, for example "120 (100 + 20)". `base` is the value without the bonus, and `full` is
/// the value with it. A bonus can also lower a value, such as the upkeep: "80 (100 - 20)". The bonuses of other players
/// are unknown, so their values look like "100 + ??".
String TroopsTexts::WithBonus(double base, double full, Owner owner, int32_t digits) {
    const double bonus = std::abs(RoundDownTo(full - base, digits));
    base = RoundDownTo(base, digits);
    if (owner == Owner::Foreign) return FormatNumber(base) + " + ??";
    full = RoundDownTo(full, digits);
    if (bonus == 0) return FormatNumber(full);
    return Format(AppModel::GetCurrentCulture(), full > base ? "{0} ({1} + {2})" : "{0} ({1} - {2})", full, base,
                  bonus);
}

String TroopsTexts::Whole(double value) { return FormatNumber(RoundDownTo(value, 0)); }

static String WithUnit(const String& value, const char* unitKey) {
    return Format("{0} {1}", value, Localized(unitKey));
}

/// Formats the power of a troop type with its bonus. `pure` is the power without bonuses. Missiles and robots have no
/// bonuses, so their power is known even if they belong to other players. If the bonus is below 1, shows one decimal
/// place, because a whole number would be 0.
static String PowerText(const SceneObjectType& type, double pure, double full, Owner owner, int32_t digits = 0) {
    const auto& info = *type.TroopsInfo;
    const bool hasNoBonuses =
        info.MissileInfo || info.GroupId == TroopsGroupId::Robots || info.GroupId == TroopsGroupId::FutureRobots;
    if (owner == Owner::Foreign && hasNoBonuses) return FormatNumber(RoundDownTo(full));
    const bool isBonusSmall = std::abs(full - pure) < 1;
    return TroopsTexts::WithBonus(pure, full, owner, isBonusSmall ? 1 : digits);
}

String TroopsTexts::GetAttackString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                    const TroopsPowerParams& params, int32_t digits) {
    return PowerText(type, TroopsWrapper::GetPureAttackPower(type), user.Troops().GetAttackPower(type, params), owner,
                     digits);
}
String TroopsTexts::GetReconString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                   const TroopsPowerParams& params, int32_t digits) {
    return PowerText(type, TroopsWrapper::GetPureReconPower(type), user.Troops().GetReconPower(type, params), owner,
                     digits);
}
String TroopsTexts::GetDefenderString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                      const TroopsPowerParams& params) {
    return PowerText(type, TroopsWrapper::GetPureAverageDefenderPower(type),
                     user.Troops().GetAverageDefenderPower(type, params), owner);
}
String TroopsTexts::GetDefenderString(const UserReadGuard& user, const SceneObjectType& type, TroopsGroupId against,
                                      Owner owner, const TroopsPowerParams& params, int32_t digits) {
    return PowerText(type, TroopsWrapper::GetPureDefenderPower(type, against),
                     user.Troops().GetDefenderPower(type, against, params), owner, digits);
}

/// Returns the speed with the player's bonuses. Leaves out the special bonuses for marches to dynamic mines and
/// outposts.
static double GetSpeedWithBonuses(const UserReadGuard& user, const SceneObjectType& type) {
    return user.Troops().GetSpeed(type);
}

/// Returns the speed of a troop type, with the player's bonuses. Missiles get no bonuses, so their speed is known even
/// if they belong to another player.
String TroopsTexts::GetSpeedString(const UserReadGuard& user, const SceneObjectType& type, Owner owner) {
    const double pure = RoundDownTo(TroopsWrapper::GetPureSpeed(type));
    const bool isMissile = static_cast<bool>(type.TroopsInfo->MissileInfo);
    const bool hasKnownBonuses = owner != Owner::Foreign && !isMissile;
    const double full = hasKnownBonuses ? RoundDownTo(GetSpeedWithBonuses(user, type)) : pure;
    const auto shownOwner = isMissile ? Owner::Own : owner;  // `Foreign` would add "+ ??" to the speed
    return WithUnit(WithBonus(pure, full, shownOwner), "forms-unitInfo-speedKmHour");
}

String TroopsTexts::GetShortSpeed(const UserReadGuard& user, const SceneObjectType& type, Owner owner) {
    const double speed = owner == Owner::Own ? GetSpeedWithBonuses(user, type) : TroopsWrapper::GetPureSpeed(type);
    return WithUnit(FormatNumber(RoundDownTo(speed)), "forms-unitInfo-speedKmHour");
}

String TroopsTexts::GetCapacityString(const UserReadGuard& user, const SceneObjectType& type, Owner owner) {
    const double pure = RoundDownTo(TroopsWrapper::GetPureResourcesCapacity(type));
    if (owner == Owner::Foreign) return Format(AppModel::GetCurrentCulture(), "{0} ({0} + ?\?)", pure);
    return WithBonus(pure, RoundDownTo(user.Troops().GetResourcesCapacity(type)), owner);
}

/// Returns the upkeep of one unit of this type per hour. Bonuses are shown only for the player's own troops.
String TroopsTexts::GetConsumptionString(const UserReadGuard& user, const SceneObjectType& type, Owner owner) {
    constexpr int32_t Digits = 2;
    const auto oneUnit = New<Troops>(type.Id, 1);
    // Upkeep is stored as a negative amount of money.
    const auto toUpkeep = [](double money) { return RoundHalfToEven(std::abs(money), Digits); };
    const auto pure = toUpkeep(user.Troops().GetPureTroopsConsumption(*oneUnit)->Money);
    if (owner == Owner::Foreign) return WithUnit(FormatNumber(pure), "forms-unitInfo-meatPerHour");
    const auto full = toUpkeep(NEventBase::CalculateTroopsResources(user, *oneUnit)->Money);
    return WithUnit(WithBonus(pure, full, owner, Digits), "forms-unitInfo-meatPerHour");
}

double TroopsTexts::GetProgress(double value, double highestValue) {
    value = std::max(std::abs(value), 1.0);
    const double linearPart = value / highestValue;
    const double logarithmicPart = std::log10(value) / std::log10(highestValue);
    return std::min(0.8 * linearPart + 0.2 * logarithmicPart, 1.0);
}

TimeSpan TroopsTexts::GetTrainingTime(const SceneObjectType& type) {
    constexpr int32_t FirstLevel = 1;
    const auto level = type.SaleableInfo ? type.SaleableInfo->GetLevelInfo(FirstLevel) : nullptr;
    return TimeSpan::FromSeconds(static_cast<double>(level ? level->ConstructionSeconds : 0));
}

TimeSpan TroopsTexts::GetTrainingTimeWithBonuses(const UserReadGuard& user, const SceneObjectType& type) {
    const auto time = GetTrainingTime(type);
    const auto& accelerations = user.ConstructionData()->TroopsAcceleration;
    const auto* acceleration = accelerations ? accelerations.Find(type.Id) : nullptr;
    return acceleration ? TimeSpan(ConstructionData::GetConstructionTicks3(time.Ticks(), *acceleration)) : time;
}

TimeSpan TroopsTexts::GetOrderTime(const UserReadGuard& user, const SceneObjectType& type, int64_t count, bool isNext) {
    const auto& construction = *user.ConstructionData();
    const int64_t fastCount = isNext ? std::min(construction.GetFastCount(type), count) : 0;
    const int64_t fastTicks =
        fastCount > 0 ? construction.GetConstructionTicks(type, /*level=*/0) * fastCount : 0;
    return TimeSpan(GetTrainingTimeWithBonuses(user, type).Ticks() * (count - fastCount) + fastTicks);
}

/// If the income is enough for some of the troops, the question also says for how many. On some servers, players lose
/// troops that they can't pay. The question then begins with this warning.
String TroopsTexts::GetUpkeepQuestion(const UserReadGuard& user, int32_t typeId, int32_t count) {
    // A binary search finds the largest number that the income can support.
    int32_t supportedCount = 0, unsupportedCount = count;
    while (unsupportedCount - supportedCount > 1) {
        const int32_t middle = supportedCount + (unsupportedCount - supportedCount) / 2;
        if (user.Troops().IsOperationSafe(typeId, middle))
            supportedCount = middle;
        else
            unsupportedCount = middle;
    }
    const auto question = supportedCount > 0
                              ? Localized("popups-ConsumptionPerHourExceedPopup-part", supportedCount, count)
                              : Localized("popups-ConsumptionPerHourExceedPopup-message");
    return Features()->AllowTroopsStarvation
               ? question
               : Localized("popups-ConsumptionPerHourExceedPopup-losesTroops") + " " + question;
}

/// Returns the time for training one unit. If the player's bonuses shorten it, also shows by how much.
String TroopsTexts::GetTrainingTimeString(const UserReadGuard& user, const SceneObjectType& type, Owner owner) {
    const auto baseTime = GetTrainingTime(type);
    const auto time = owner == Owner::Own ? GetTrainingTimeWithBonuses(user, type) : baseTime;
    const auto format = [](TimeSpan span) { return FormatHelper::GetDateTimeString(span, DateFormatModes::Full); };
    return baseTime > time ? Format("{0} (- {1})", format(time), format(baseTime - time)) : format(baseTime);
}

}
