#include "screens/troops/sending/BattleParametersContext.h"

#include <cmath>

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "model/config/TroopsGroupId.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/UnitWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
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

VANTREL_TYPE(TroopsBattlePrametersContext, Context, nullptr,
    FIELD(FormatedTotalAttack), FIELD(FormatedTotalDefense), FIELD(FormatedTotalIntelligence), FIELD(Time),
    FIELD(TotalConsumption), FIELD(TotalPower), FIELD(TroopsCapacity), FIELD(ConsumptionVisibility),
    FIELD(OverPowerLimit), FIELD(IsRobbery), FIELD(ResourceCapacity), FIELD(ResourceCapacityTitle), FIELD(FullStores),
    FIELD(TroopsCount), FIELD(Capacity), FIELD(ClampedCapacity), FIELD(FillingTime))

void TroopsBattlePrametersContext::Set(const March& march) {
    _march = march;
    IsRobbery.Set(TroopsSendingHelper::IsRobberyOfPlayer(march.Order, march.TargetType, march.TargetId));
    ResourceCapacityTitle.Set(TroopsSendingHelper::GetCapabilityText(IsRobbery));
    ConsumptionVisibility.Set(!march.IsBunker && march.Order != TroopsOrderId::MissileStrike);
}

/// Returns how long the selected troops travel, or nothing if the target's position isn't known yet.
std::optional<TimeSpan> TroopsBattlePrametersContext::GetTroopsTravelTime(const UserReadGuard& user,
                                                                          const Params& params) const {
    const Ref<const MapPos> to = _march.TargetPosition
                                     ? _march.TargetPosition
                                     : TroopsInfoHelper::GetMapPos(user, _march.TargetType, _march.TargetId);
    const auto from = TroopsInfoHelper::GetMapPos(user, MapObjectTypeId::UserOrLocation, _march.StartId);
    if (!to) {
        params.LoadLocations.SafeInvoke();
        return {};
    }
    if (!from) throw Exception("Current user has not been put on map");
    const UnitRoute route{
        *from, *to, _march.TargetId, _march.TargetType, _march.TargetExternalSlotId, _march.IsDynamicMine};
    const auto& payload = params.Payload;
    if (payload && payload->Troops && !payload->Troops->IsEmpty())
        return user.Units().GetTimeSpan(*payload, route, _march.OwnerId == user.Id(), params.HasBunkerTroops);
    return payload && payload->HasNonSupportGenerals() ? user.Units().GetGeneralsTimeSpan(payload, route) : TimeSpan();
}

String TroopsBattlePrametersContext::UpkeepWithin(double upkeep, const Limit& limit) {
    return limit.IsExceededBy(upkeep) ? Localized("forms-troopsSending-overLimitConsumption",
                                                  FormatHelper::Amount(upkeep), FormatHelper::Amount(*limit))
                                      : FormatHelper::AmountWithin(upkeep, limit);
}

/// Shows the power, the upkeep, the capacity and the travel time of the selected troops.
void TroopsBattlePrametersContext::RefreshParameters(const UserReadGuard& user, const Params& params) {
    const auto whole = [](double value) { return FormatHelper::Amount(std::nearbyint(value)); };
    const auto troops = params.Payload && params.Payload->Troops ? params.Payload->Troops : New<Troops>();
    _travelTime = GetTroopsTravelTime(user, params);
    Time.Set(_march.IsBunker ? Localized("forms-buildingInfo-immediatelyUpgrade")
             : _travelTime   ? FormatHelper::GetDateTimeString(*_travelTime, DateFormatModes::Short)
                             : String("??"));

    const auto power = _march.IsBunker
                           ? TroopsPowerInfo::GetPureTroopsPowerInfo(user, troops->CountByType, true)
                           : TroopsPowerInfo::GetTroopsPowerInfo(user, troops->CountByType, true, params.Power);
    FormatedTotalAttack.Set(whole(power.Attack));
    FormatedTotalDefense.Set(whole(power.Defence));
    FormatedTotalIntelligence.Set(whole(power.Recon));
    TroopsCount.Set(troops->Capacity());

    FullStores.Set(IsRobbery ? ResourcesCapacityHelper::GetFullStores(user) : String(""));
    ResourceCapacity.Set(whole(TroopsSendingHelper::GetCapabilityValue(user, IsRobbery, troops)));
    TotalConsumption.Set(UpkeepWithin(std::ceil(params.Consumption), params.ConsumptionLimit));
    const auto room =
        _march.Order == TroopsOrderId::Bunker ? TroopsHelper::GetMaxAvailableHideTroopsPower(user) : Limit();
    const double purePower = std::ceil(TroopsWrapperReadOnly::GetPureTroopsPower(troops->CountByType));
    IsPowerLimitReached.Set(room.IsReachedBy(0));
    OverPowerLimit.Set(IsPowerLimitReached || room.IsExceededBy(purePower));
    if (IsPowerLimitReached)
        TotalPower.SetLocalizedValue("forms-troopsSending-bunkerPowerLimitIsReached");
    else if (room)
        TotalPower.SetLocalizedValue("forms-troopsSending-bunkerPowerLimit",
                                     FormatHelper::AmountWithin(purePower, room));
    else
        TotalPower.Set("");
    TroopsCapacity.Set(_march.Order == TroopsOrderId::MissileStrike
                           ? Format("{0}/{1}", troops->Capacity(), Features()->Unit->MaximumMissileStrikeCapacity)
                           : String(""));

    double load = user.Troops().GetTroopsResourcesCapacity(troops->CountByType, TroopsKindId::All);
    const auto& mines = *Features()->DynamicMines;
    if (const auto coefficients = mines.GetDynamicMinesResourcesCoeffs())
        load *= coefficients->FromType(params.ResourceType);
    load = std::floor(load);
    Capacity.Set(static_cast<int32_t>(load));
    const double mined = std::min(load, params.ResourceCount);
    ClampedCapacity.Set(static_cast<int32_t>(mined));
    FillingTime.Set("");
    if (!_march.IsDynamicMine || _march.Order == TroopsOrderId::Return) return;
    const double hours =
        load < 1 ? 0 : mined / (params.MiningSpeed == 0 ? 1 : params.MiningSpeed) + mines.GetMiningDelayHours();
    FillingTime.Set(FormatHelper::GetDateTimeString(TimeSpan::FromHours(hours), DateFormatModes::Short));
}

}
