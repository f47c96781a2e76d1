#include "screens/troops/sending/BattleParametersContext.h"

#include <cmath>

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "model/army/Troops.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UnitWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/MapPos.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "screens/troops/TroopsHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(TroopsBattleParametersContext, Context,
    FIELD(FormattedTotalAttack), FIELD(FormattedTotalDefence), FIELD(FormattedTotalIntelligence), FIELD(Time),
    FIELD(TotalConsumption), FIELD(TotalPower), FIELD(TroopsCapacity), FIELD(ConsumptionVisibility),
    FIELD(OverPowerLimit), FIELD(IsRobbery), FIELD(ResourceCapacity), FIELD(ResourceCapacityTitle), FIELD(FullStores),
    FIELD(TroopsCount), FIELD(Capacity), FIELD(ClampedCapacity), FIELD(FillingTime))

void TroopsBattleParametersContext::Set(const March& march) {
    _march = march;
    IsRobbery.Set(TroopsSendingHelper::IsRobberyOfPlayer(march.Order, march.TargetType, march.TargetId));
    ResourceCapacityTitle.Set(TroopsSendingHelper::GetCapabilityText(IsRobbery));
    ConsumptionVisibility.Set(!march.IsBunker && march.Order != TroopsOrderId::MissileStrike);
}

/// Returns how long the selected troops travel. If only a general is selected, returns the general's travel time.
/// Returns 0 if nobody is selected. If the position of the target isn't loaded yet, requests it and returns null.
std::optional<TimeSpan> TroopsBattleParametersContext::GetTroopsTravelTime(const UserReadGuard& user,
                                                                           const Params& params) const {
    const Ref<const MapPos> target = _march.TargetPosition
                                         ? _march.TargetPosition
                                         : TroopsInfoHelper::GetMapPos(user, _march.TargetType, _march.TargetId);
    const auto start = TroopsInfoHelper::GetMapPos(user, MapObjectTypeId::UserOrLocation, _march.StartId);
    if (!target) {
        params.LoadLocations.SafeInvoke();
        return {};
    }
    if (!start) throw Exception("Current user has not been put on map");
    const UnitRoute route{
        *start, *target, _march.TargetId, _march.TargetType, _march.TargetExternalSlotId, _march.IsDynamicMine};
    const auto& payload = params.Payload;
    if (payload && payload->Troops && !payload->Troops->IsEmpty())
        return user.Units().GetTimeSpan(*payload, route, _march.OwnerId == user.Id(), params.HasBunkerTroops);
    return payload && payload->HasNonSupportGenerals() ? user.Units().GetGeneralsTimeSpan(payload, route) : TimeSpan();
}

String TroopsBattleParametersContext::UpkeepWithin(double upkeep, const Limit& limit) {
    return limit.IsExceededBy(upkeep) ? Localized("forms-troopsSending-overLimitConsumption",
                                                  FormatHelper::Amount(upkeep), FormatHelper::Amount(*limit))
                                      : FormatHelper::AmountWithin(upkeep, limit);
}

/// Shows the travel time, the power, the number, the capacity and the upkeep of the selected troops. Before a robbery,
/// also warns the player about stores that are already full.
void TroopsBattleParametersContext::RefreshParameters(const UserReadGuard& user, const Params& params) {
    const auto rounded = [](double value) { return FormatHelper::Amount(std::nearbyint(value)); };
    const auto troops = params.Payload && params.Payload->Troops ? params.Payload->Troops : New<Troops>();
    _travelTime = GetTroopsTravelTime(user, params);
    if (_march.IsBunker)  // the way into or out of the bunker takes no time
        Time.SetLocalizedValue("forms-buildingInfo-immediatelyUpgrade");
    else
        Time.Set(_travelTime ? FormatHelper::GetDateTimeString(*_travelTime, DateFormatModes::Short) : String("??"));

    // Strategic troops make other troops stronger. Always include this bonus.
    // The bunker can only hide troops up to a certain power. The player's bonuses don't count for this limit, so leave
    // them out if the troops enter or leave the bunker.
    TroopsPowerInfo power;
    if (_march.IsBunker)
        power = TroopsPowerInfo::GetPureTroopsPowerInfo(user, troops->CountByType, /*isStrategyBonusIncluded=*/true);
    else
        power = TroopsPowerInfo::GetTroopsPowerInfo(user, troops->CountByType, /*isStrategyBonusIncluded=*/true,
                                                    params.Power);
    FormattedTotalAttack.Set(rounded(power.Attack));
    FormattedTotalDefence.Set(rounded(power.Defence));
    FormattedTotalIntelligence.Set(rounded(power.Recon));
    TroopsCount.Set(troops->Capacity());

    FullStores.Set(IsRobbery ? ResourcesCapacityHelper::GetFullStores(user) : String(""));
    ResourceCapacity.Set(rounded(TroopsSendingHelper::GetCapabilityValue(user, IsRobbery, troops)));
    TotalConsumption.Set(UpkeepWithin(std::ceil(params.Consumption), params.ConsumptionLimit));
    TroopsCapacity.Set(_march.Order == TroopsOrderId::MissileStrike
                           ? Format("{0}/{1}", troops->Capacity(), Features()->Unit->MaximumMissileStrikeCapacity)
                           : String(""));
    ShowBunkerLimit(user, *troops);
    ShowMiningCapacity(user, *troops, params);
}

/// Shows the power of the selected troops, and how much power still fits into the bunker. The bunker can only hide
/// troops up to a certain total power. Shows nothing if the troops don't go into the bunker.
void TroopsBattleParametersContext::ShowBunkerLimit(const UserReadGuard& user, const Troops& troops) {
    const Limit noLimit{};
    const auto freePower =
        _march.Order == TroopsOrderId::Bunker ? TroopsHelper::GetMaxAvailableHideTroopsPower(user) : noLimit;
    const double selectedPower = std::ceil(TroopsWrapper::GetPureTroopsPower(troops.CountByType));
    const bool isBunkerFull = freePower.IsReachedBy(0);  // true if `freePower` is 0
    IsPowerLimitReached.Set(isBunkerFull);
    OverPowerLimit.Set(isBunkerFull || freePower.IsExceededBy(selectedPower));
    if (isBunkerFull)
        TotalPower.SetLocalizedValue("forms-troopsSending-bunkerPowerLimitIsReached");
    else if (freePower)
        TotalPower.SetLocalizedValue("forms-troopsSending-bunkerPowerLimit",
                                     FormatHelper::AmountWithin(selectedPower, freePower));
    else
        TotalPower.Set("");
}

/// Shows how much the troops can carry away from a dynamic mine, and how long they have to stay there for this amount.
/// They don't start to mine at once, but some time after their arrival (`GetMiningDelayHours`).
void TroopsBattleParametersContext::ShowMiningCapacity(const UserReadGuard& user, const Troops& troops,
                                                      const Params& params) {
    const auto& mines = *Features()->DynamicMines;
    double capacity = user.Troops().GetTroopsResourcesCapacity(troops.CountByType, TroopsKindId::All);
    // Troops can carry more of some resources than of others.
    if (const auto factors = mines.GetDynamicMinesResourcesFactors())
        capacity *= factors->FromType(params.ResourceType);
    capacity = std::floor(capacity);
    Capacity.Set(static_cast<int32_t>(capacity));
    const double minedAmount = std::min(capacity, params.ResourceCount);
    ClampedCapacity.Set(static_cast<int32_t>(minedAmount));

    FillingTime.Set("");
    const bool goesToMine = _march.IsDynamicMine && _march.Order != TroopsOrderId::Return;
    if (!goesToMine) return;
    const double amountPerHour = params.MiningSpeed == 0 ? 1 : params.MiningSpeed;  // avoids a division by 0
    const bool canCarryNothing = capacity < 1;
    const double hours = canCarryNothing ? 0 : minedAmount / amountPerHour + mines.GetMiningDelayHours();
    FillingTime.Set(FormatHelper::GetDateTimeString(TimeSpan::FromHours(hours), DateFormatModes::Short));
}

}
