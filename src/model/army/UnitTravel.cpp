// Computes how long units are on their way.

#include <algorithm>
#include <limits>

#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TradingPayload.h"
#include "model/market/VipWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/player/ClanWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/User.h"
#include "model/player/UserReadGuard.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

/// Returns true if the unit goes to a player's base without attacking it, for example as reinforcements or on its way
/// home. Generals without an order (`payload` is null) don't attack either.
static bool IsVisit(const TroopsPayload* payload, const UnitRoute& route) {
    return route.TargetId >= 0 && route.TargetTypeId == MapObjectTypeId::UserOrLocation &&
           (!payload || payload->Order == TroopsOrderId::Return || payload->Order == TroopsOrderId::Reinforcement);
}

/// Returns the travel time to one of the player's own outposts, or null for other targets.
static std::optional<TimeSpan> GetTimeToOwnOutpost(int64_t player, const TroopsPayload* payload,
                                                   const UnitRoute& route) {
    if (!route.TargetExternalSlotId || route.TargetId != player || !IsVisit(payload, route)) return std::nullopt;
    return TimeSpan::FromSeconds(Features()->ExternalSlots->SecondsMovingToSlot);
}

/// Returns the travel time to a raid location or back home. It doesn't depend on the distance, because the server sets
/// fixed times for the way there, for the way home, and for locations of level 1. But the way to a location up to level
/// 5 takes only 10 seconds if the player hasn't won at this level yet. Returns null if the server hasn't set a fixed
/// time.
static std::optional<TimeSpan> GetTimeToRaidLocation(const RaidWrapper& raids, const UnitRoute& route) {
    static constexpr int32_t FastRaidLocationMaxLevel = 5;
    static constexpr int32_t FastTravelSeconds = 10;
    const auto& settings = *Features()->Unit;
    if (const auto location = raids.Get(route.TargetId)) {
        const bool isWayBack = location->MapPos && location->MapPos->Equals(route.From);
        if (isWayBack && settings.MinutesMovingFromRaidLocation)
            return TimeSpan::FromMinutes(*settings.MinutesMovingFromRaidLocation);
        if (location->Level == 1 && settings.MinutesMovingToFirstRaidLocation)
            return TimeSpan::FromMinutes(*settings.MinutesMovingToFirstRaidLocation);
        const bool hasNotWonYet = location->Level > raids.MaxWonLevel();
        if (hasNotWonYet && location->Level <= FastRaidLocationMaxLevel)
            return TimeSpan::FromSeconds(FastTravelSeconds);
    }
    if (!settings.MinutesMovingToRaidLocation) return std::nullopt;
    return TimeSpan::FromMinutes(*settings.MinutesMovingToRaidLocation);
}

/// The time is fixed for missiles, for the player's own outposts and for most raid locations. For other targets, the
/// time depends on the distance and the speed of the troops.
TimeSpan UnitWrapper::GetTimeSpan(const TroopsPayload& payload, const UnitRoute& route, bool isOwnTroops,
                                  bool includingBunkerTroops) const {
    static constexpr int32_t MissileFlightMinutes = 3;
    if (payload.Order == TroopsOrderId::MissileStrike) return TimeSpan::FromMinutes(MissileFlightMinutes);
    const bool isRaid = route.TargetTypeId == MapObjectTypeId::RaidLocation;
    const auto fixedTime =
        isRaid ? GetTimeToRaidLocation(Owner().Raids(), route) : GetTimeToOwnOutpost(User().Id, &payload, route);
    if (fixedTime) return *fixedTime;
    return GetTimeSpan(route.From, route.To,
                       GetSpeed(payload, /*includeBonuses=*/isOwnTroops, route.IsDynamicMine,
                                route.TargetExternalSlotId.has_value()),
                       isRaid || IsFastMoving(&payload, route), includingBunkerTroops, route.IsDynamicMine);
}

TimeSpan UnitWrapper::GetTimeSpan(const TradingPayload& payload, const MapPos& from, const MapPos& to,
                                  bool fastMoving) const {
    return GetTimeSpan(from, to, GetSpeed(payload, fastMoving), fastMoving, /*includingBunkerTroops=*/false,
                       /*isDynamicMine=*/false);
}

/// Returns the travel time for this distance and speed. It is at least one minute and at most one day. Units on their
/// way to a friend or a location (`fastMoving`) or to a dynamic mine are faster, and need at most one hour. Troops from
/// the bunker need some extra time (`BunkerUnitTime`), but only if the travel time wasn't reduced to one of these
/// maximums.
TimeSpan UnitWrapper::GetTimeSpan(const MapPos& from, const MapPos& to, double speed, bool fastMoving,
                                  bool includingBunkerTroops, bool isDynamicMine) const {
    const auto features = Features();
    const auto maxFastTime = TimeSpan::FromHours(1), maxTime = TimeSpan::FromHours(24);
    const double minutes = from.DistanceTo(to) / (features->UnitSpeedFactor * speed);
    bool isLimited = !(minutes <= maxTime.TotalMinutes());  // also true for 0 / 0, which isn't a number
    auto time = isLimited ? maxTime : TimeSpan::FromMinutes(minutes);
    if (fastMoving || isDynamicMine) {
        const int32_t boost = isDynamicMine ? features->Unit->DynamicMovingBoost() : features->Unit->FastMovingBoost;
        time = boost ? TimeSpan(time.Ticks() / boost) : TimeSpan();  // a boost of 0 leads to the minimum time
        if (time > maxFastTime) {
            time = maxFastTime;
            isLimited = true;
        }
    }
    time = std::max(time, TimeSpan::FromMinutes(1));
    return includingBunkerTroops && !isLimited ? time + StaticData::Current()->BunkerUnitTime : time;
}

TimeSpan UnitWrapper::GetGeneralsTimeSpan(const Ref<TroopsPayload>& payload, const UnitRoute& route) const {
    if (const auto time = GetTimeToOwnOutpost(User().Id, payload.Get(), route)) return *time;
    return GetGeneralsTimeSpan(route.From, route.To, IsFastMoving(payload.Get(), route), route.IsDynamicMine);
}

TimeSpan UnitWrapper::GetGeneralsTimeSpan(const MapPos& from, const MapPos& to, bool fastMoving,
                                          bool toDynamicMine) const {
    return GetTimeSpan(from, to, GetGeneralsSpeed(), fastMoving, /*includingBunkerTroops=*/false, toDynamicMine);
}

/// Returns the speed of the slowest troops. `SupportTroops` belong to other players. They get the same speed bonuses as
/// the player's own troops, except for the bonus on the way to a dynamic mine.
double UnitWrapper::GetSpeed(const TroopsPayload& payload, bool includeBonuses, bool isDynamicMine,
                             bool isExternalSlot) const {
    // `speed` is the lowest speed that was found so far. Each call lowers it if the given troops are slower.
    double speed = std::numeric_limits<double>::max();
    if (payload.Troops) speed = GetSpeed(*payload.Troops, includeBonuses, isDynamicMine, speed, isExternalSlot);
    if (payload.SupportTroops)
        for (const auto& support : payload.SupportTroops)
            speed = GetSpeed(*support->Troops, includeBonuses, /*isDynamicMine=*/false, speed, isExternalSlot);
    return speed;
}

double UnitWrapper::GetSpeed(const Troops& troops, bool includeBonuses, bool isDynamicMine, double speed,
                             bool isExternalSlot) const {
    for (const auto& [typeId, count] : troops.CountByType)
        speed = std::min(speed, Owner().Troops().GetSpeed(*StaticData::GetObjectType(typeId), includeBonuses,
                                                         isDynamicMine, isExternalSlot));
    return speed;
}

double UnitWrapper::GetFastestTroopSpeed(const Troops& troops, bool includeBonuses, bool isDynamicMine, double speed,
                                         bool isExternalSlot) const {
    for (const auto& [typeId, count] : troops.CountByType)
        speed = std::max(speed, Owner().Troops().GetSpeed(*StaticData::GetObjectType(typeId), includeBonuses,
                                                         isDynamicMine, isExternalSlot));
    return speed;
}

double UnitWrapper::GetSpeed(const TradingPayload& payload, bool fastMoving) const {
    const auto& settings = *Features()->Unit;
    if (!settings.NewCaravanSpeedCalcEnabled) return payload.CaravanSpeed;
    const double speed =
        payload.CaravanSpeed * (1 + ConstructionData::GetCaravanSpeedPercent(*UserReadGuard::Current()) / 100.0);
    return fastMoving ? speed * settings.TroopsMovingBoost() : speed;
}

/// Returns the speed of generals who travel without troops, including all bonuses.
double UnitWrapper::GetGeneralsSpeed() const {
    const double bonus =
        Owner().Wisdom().GetBonus(WisdomSkillBonusType::TroopsSpeedBoost) +
        Owner().Effect().GetPowerEffect(EffectTypeId::TroopsSpeedBoost) +
        Owner().Alliance().Tactics().GetActiveBonusesValueByType(AllianceEffectBonusType::MovementSpeed) +
        Owner().Vip().GetSpeedBonus(/*isDynamicMine=*/false) +
        Owner().Alliance().City().Technology().GetSpeedBonusPercent();
    return StaticData::Current()->GeneralsData->GeneralsSpeed * (1 + bonus / 100);
}

bool UnitWrapper::IsFastMoving(const TroopsPayload* payload, const UnitRoute& route) const {
    return route.TargetId < 0 || (IsVisit(payload, route) && IsFastMovingToFriend(route.TargetId));
}

bool UnitWrapper::IsFastMovingToFriend(int64_t targetId) const {
    const auto& friends = Owner().KnownUsers().FriendUserIds();
    if (friends && friends.Contains(targetId)) return true;
    if (Owner().Clan().MemberIsAlly(targetId)) return true;
    return Owner().Alliance().IsActive() && Owner().Alliance().Membership().IsActiveMember(targetId);
}

}
