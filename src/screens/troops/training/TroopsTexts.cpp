#include "screens/troops/training/TroopsTexts.h"

#include <algorithm>
#include <cmath>

#include "base/Number.h"
#include "core/AppModel.h"
#include "core/MathHelper.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/TroopsGroupId.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/NEvent.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
#include "screens/forms/TroopsStates.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

using Owner = TroopsOwnerType;

static String Written(double value) { return Format(AppModel::GetCurrentCulture(), "{0}", value); }

/// Rounds down, so that no value is shown higher than it is.
static double Down(double value, int32_t digits = 1) {
    constexpr double Inexact = 1e-6;  // errors from calculations with percents
    return MathHelper::RoundToLower(value + Inexact, digits);
}

/// Formats a value with its bonus, for example "120 (100 + 20)". The bonuses of other players are unknown.
String TroopsTexts::WithBonus(double base, double full, Owner owner, int32_t digits) {
    const double bonus = std::abs(Down(full - base, digits));
    base = Down(base, digits);
    if (owner == Owner::Foreign) return Written(base) + " + ??";
    full = Down(full, digits);
    if (bonus == 0) return Written(full);
    return Format(AppModel::GetCurrentCulture(), full > base ? "{0} ({1} + {2})" : "{0} ({1} - {2})", full, base,
                  bonus);
}

String TroopsTexts::Whole(double value) { return Written(Down(value, 0)); }

static String Measured(const String& value, const char* unitKey) {
    return Format("{0} {1}", value, Localized(unitKey));
}

/// Shows the power with its bonus. Missiles and robots of other players have no hidden bonus.
static String PowerText(const SceneObjectType& type, double pure, double full, Owner owner, int32_t digits = 0) {
    const auto& info = *type.TroopsInfo;
    const bool isPlain =
        info.MissileInfo || info.GroupId == TroopsGroupId::Robots || info.GroupId == TroopsGroupId::FutureRobots;
    if (owner == Owner::Foreign && isPlain) return Written(Down(full));
    return TroopsTexts::WithBonus(pure, full, owner, std::abs(full - pure) < 1 ? 1 : digits);
}

String TroopsTexts::GetAttackString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                    const TroopsPowerParams& params, int32_t digits) {
    return PowerText(type, TroopsWrapperReadOnly::GetPureAttackPower(type), user.Troops().GetAttackPower(type, params),
                     owner, digits);
}
String TroopsTexts::GetReconString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                   const TroopsPowerParams& params, int32_t digits) {
    return PowerText(type, TroopsWrapperReadOnly::GetPureReconPower(type), user.Troops().GetReconPower(type, params),
                     owner, digits);
}
String TroopsTexts::GetDefenderString(const UserReadGuard& user, const SceneObjectType& type, Owner owner,
                                      const TroopsPowerParams& params) {
    return PowerText(type, TroopsWrapperReadOnly::GetPureAverageDefenderPower(type),
                     user.Troops().GetAverageDefenderPower(type, params), owner);
}
String TroopsTexts::GetDefenderString(const UserReadGuard& user, const SceneObjectType& type, TroopsGroupId against,
                                      Owner owner, const TroopsPowerParams& params, int32_t digits) {
    return PowerText(type, TroopsWrapperReadOnly::GetPureDefenderPower(type, against),
                     user.Troops().GetDefenderPower(type, against, params), owner, digits);
}
/// Returns the speed of a troop type, with the player's bonuses.
String TroopsTexts::GetSpeedString(const UserReadGuard& user, const SceneObjectType& type, Owner owner) {
    const double pure = Down(TroopsWrapperReadOnly::GetPureSpeed(type));
    const bool isMissile = static_cast<bool>(type.TroopsInfo->MissileInfo);
    const double full = owner == Owner::Foreign || isMissile
                            ? pure
                            : Down(user.Troops().GetSpeed(type, true, false, false));
    return Measured(WithBonus(pure, full, isMissile ? Owner::Own : owner), "forms-unitInfo-speedKmHour");
}
String TroopsTexts::GetShortSpeed(const UserReadGuard& user, const SceneObjectType& type, Owner owner) {
    return Measured(Written(Down(owner == Owner::Own ? user.Troops().GetSpeed(type, true, false, false)
                                                     : TroopsWrapperReadOnly::GetPureSpeed(type))),
                    "forms-unitInfo-speedKmHour");
}
String TroopsTexts::GetCapacityString(const UserReadGuard& user, const SceneObjectType& type, Owner owner) {
    const double pure = Down(TroopsWrapperReadOnly::GetPureResourcesCapacity(type));
    if (owner == Owner::Foreign) return Format(AppModel::GetCurrentCulture(), "{0} ({0} + ?\?)", pure);
    return WithBonus(pure, Down(user.Troops().GetResourcesCapacity(type)), owner);
}
/// Returns what a unit of this type consumes per hour.
String TroopsTexts::GetConsumptionString(const UserReadGuard& user, const SceneObjectType& type, Owner owner) {
    const auto& troops = user.Troops();
    const auto one = New<Troops>(type.Id, 1);
    const auto shown = [](double money) { return RoundHalfToEven(std::abs(money), 2); };
    const auto pure = shown(troops.GetPureTroopsConsumption(*one)->Money);
    const auto full = owner == Owner::Foreign ? pure : shown(NEventBase::CalculateTroopsResources(user, *one)->Money);
    return Measured(owner == Owner::Foreign ? Written(pure) : WithBonus(pure, full, owner, 2),
                    "forms-unitInfo-meatPerHour");
}

double TroopsTexts::GetProgress(double value, double most) {
    value = std::max(std::abs(value), 1.0);
    return std::min(0.8 * value / most + 0.2 * std::log10(value) / std::log10(most), 1.0);
}

TimeSpan TroopsTexts::GetTrainingTime(const SceneObjectType& type) {
    const auto level = type.SaleableInfo ? type.SaleableInfo->GetLevelInfo(1) : nullptr;
    return TimeSpan::FromSeconds(static_cast<double>(level ? level->ConstructionSeconds : 0));
}

TimeSpan TroopsTexts::GetTrainingTimeWithBonuses(const UserReadGuard& user, const SceneObjectType& type) {
    const auto time = GetTrainingTime(type);
    const auto& faster = user.ConstructionData()->TroopsAcceleration;
    const auto* acceleration = faster ? faster.Find(type.Id) : nullptr;
    return acceleration ? TimeSpan(ConstructionData::GetConstructionTicks3(time.Ticks(), *acceleration)) : time;
}

TimeSpan TroopsTexts::GetOrderTime(const UserReadGuard& user, const SceneObjectType& type, int64_t count, bool isNext) {
    const auto& construction = *user.ConstructionData();
    const int64_t fast = isNext ? std::min(construction.GetFastCount(type), count) : 0;
    return TimeSpan(GetTrainingTimeWithBonuses(user, type).Ticks() * (count - fast) +
                    (fast > 0 ? construction.GetConstructionTicks(type, 0, 0, false) * fast : 0));
}

/// Asks whether to train troops that the player's income can't support, and says how many it could support.
String TroopsTexts::GetUpkeepQuestion(const UserReadGuard& user, int32_t typeId, int32_t count) {
    int32_t supported = 0, tooMany = count;
    while (tooMany - supported > 1) {
        const int32_t middle = supported + (tooMany - supported) / 2;
        (user.Troops().IsOperationSafe(typeId, middle) ? supported : tooMany) = middle;
    }
    return supported > 0 ? Localized("popups-ConsumptionPerHourExceedPopup-part", supported, count)
                         : Localized("popups-ConsumptionPerHourExceedPopup-message");
}

String TroopsTexts::GetTrainingTimeString(const UserReadGuard& user, const SceneObjectType& type, Owner owner) {
    const auto base = GetTrainingTime(type);
    const auto full = owner == Owner::Own ? GetTrainingTimeWithBonuses(user, type) : base;
    const auto tell = [](TimeSpan time) { return FormatHelper::GetDateTimeString(time, DateFormatModes::Full); };
    return base > full ? Format("{0} (- {1})", tell(full), tell(base - full)) : tell(base);
}

}
