// Limits for the units that the player can send.

#include <algorithm>
#include <cstdlib>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitLimits.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticKnownUsersData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/economy/TradingCenter.h"
#include "model/economy/UserFutureCityData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserNoteManager.h"
#include "model/map/UserWorldData.h"
#include "model/market/VipWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/player/ConstructionData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
#include "model/player/UserGameData.h"
#include "model/player/UserResourceFlow.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

Limit UnitWrapper::GetTroopsLimitConsumption(int64_t target, MapObjectTypeId mapObjectTypeId) const {
    const auto limits = Owner().Technologies().GetArmySizeLimit();
    if (mapObjectTypeId != MapObjectTypeId::UserOrLocation) return limits.SinglePveLimit;
    const auto note = AppModel::LocationNotes().GetByTargetId(target);
    if (note && note->IsTower()) return limits.ForTower(note->TowerInfo->Level);
    return note && note->IsCity() ? limits.AllianceCityLimit : limits.SinglePvpLimit;
}

/// Returns the highest upkeep (`Consumption`) that troops can have if they attack this tower or city. The limit depends
/// on the level of the target. Returns null if the server's settings contain no limit for this level.
static std::optional<Limit> GetLimitOfLevel(const LocationNote& target) {
    const auto& settings = *Features()->Unit;
    const auto& limits =
        target.IsTower() ? settings.MaximumTowerLevelsAttackConsumption : settings.MaximumCityLevelsAttackConsumption;
    const int32_t lowestLevel = target.IsTower() ? 1 : 0;  // the first limit is for this level
    const int32_t index = target.Level() - lowestLevel;
    if (!limits || index < 0 || index >= limits.Count()) return std::nullopt;
    return Limit::From(static_cast<double>(limits[index]));
}

Limit UnitWrapper::GetTroopsLimitConsumption(std::optional<int64_t> target, TroopsOrderId orderId,
                                             bool isCooperativeAttack) const {
    const auto& settings = *Features()->Unit;
    // A unit stores the id of its target as a negative number if the target is a location.
    const auto note = target ? AppModel::LocationNotes()[std::abs(*target)] : nullptr;
    if (note && (note->IsTower() || note->IsCity())) {
        const auto& owningAllianceId = note->OccupantAllianceId;
        const Limit noLimit = {};
        // Reinforcements have no limit. Attacks on an alliance have none during a war with this alliance.
        if (orderId == TroopsOrderId::Reinforcement) return noLimit;
        if (owningAllianceId && Owner().Alliance().GetKnownAllianceType(*owningAllianceId) == KnownAllianceType::War)
            return noLimit;
        if (const auto limit = GetLimitOfLevel(*note)) return *limit;
    }
    return Limit::From(isCooperativeAttack ? settings.MaximumCooperativeAttackConsumption
                                           : settings.MaximumAttackConsumption);
}

bool UnitWrapper::TroopsLimitIsReached(int64_t target, MapObjectTypeId mapObjTypeId, const TroopsPayload& payload,
                                       const Ref<Troops>& bunkerTroops) const {
    const auto note = AppModel::LocationNotes().GetByTargetId(target);
    const bool isTowerOrCity = note && (note->IsTower() || note->IsCity());
    // In a joint attack on a tower or city, the troops of all players together have a limit. At other targets, each
    // player has a separate limit, which UnitSendCmd checks.
    if (payload.HasSupportTroops() && !isTowerOrCity) return false;

    auto allTroops = List<Ref<Troops>>::New();
    if (payload.Troops) allTroops.Add(payload.Troops);
    if (payload.HasSupportTroops()) allTroops.AddRange(payload.SupportTroops.Select(&SupportTroops::Troops));
    if (bunkerTroops) allTroops.Add(bunkerTroops);
    const double consumption = RoundHalfToEven(-Owner().Troops().GetPureTroopsConsumption(allTroops)->Money);
    // Joint attacks have a limit of their own. They must also stay within the limit for the target.
    const auto limits = Owner().Technologies().GetArmySizeLimit();
    if (payload.HasSupportTroops() && limits.CooperativeAttackLimit.IsExceededBy(consumption)) return true;
    return GetTroopsLimitConsumption(target, mapObjTypeId).IsExceededBy(consumption);
}

Ref<Resources> UnitWrapper::GetUserUnitsConsumption(int64_t initiatorId, int64_t attackId) const {
    const auto units = Get().Where(UnitIs::ThisUser && UnitIs::WithTarget(initiatorId) &&
                                   UnitIs::InCooperativeAttack(attackId) && !UnitIs::MovingBack && UnitIs::Troops);
    return Owner().Troops().GetPureTroopsConsumption(
        units.Select([](const auto& unit) { return unit->TroopsPayload->Troops; }));
}

bool UnitWrapper::CanAttack(const Ref<const UserNote>& note) const {
    const auto& enemies = GameData().KnownUsersData->EnemyUserData;
    if (enemies && enemies.Any([&](const auto& enemy) { return enemy->UserId == note->Id && enemy->EditTime; }))
        return true;
    return !AppModel::UserNotes().IsUserUnderNoviceProtection(note) ||
           Owner().Experience().IsUserUnderNoviceProtection();
}

bool UnitWrapper::CanAttack(int64_t userId) const {
    const auto note = AppModel::UserNotes()[userId];
    return note && CanAttack(note);
}

/// A robbery that the player has used becomes available again after some time.
int32_t UnitWrapper::RobberyCounter() const {
    const auto& data = *GameData().WorldData;
    // `RobberyCounter` is the number of robberies that are left. It is also 0 if the player has never robbed anybody,
    // although all robberies are left then.
    const bool hasNeverRobbed = data.RobberyCounter < 1 && !data.NextAvailableRobberyDate;
    const int32_t additionalRobberies =
        Owner().Effect().GetActiveEffectsAppliedToCurrentUser().Sum([](const auto& effect) {
            return effect->TypeId == EffectTypeId::AdditionalRobberies ? effect->ActiveState->UsageLeft.value_or(0) : 0;
        });
    return (hasNeverRobbed ? GetCurrentUserRobberyLimit() : data.RobberyCounter) + additionalRobberies;
}

std::optional<DateTime> UnitWrapper::NextAvailableRobberyDate() const {
    return GameData().WorldData->NextAvailableRobberyDate;
}

std::optional<DateTime> UnitWrapper::NextAvailableMissileStrikeDate() const {
    return GameData().WorldData->NextAvailableMissileStrikeDate;
}

std::optional<ResourceTypeId> UnitWrapper::PrioritizedResourceTypeId() const {
    return GameData().Account->PriorityResourceTypeId;
}

/// The limit is different for players who have the city of the future, a second part of their base.
bool UnitWrapper::IsResourcesRobbedLimitReached() const {
    const auto features = Features();
    const auto& settings = *features->Unit;
    const auto& city = GameData().FutureCityData;
    const bool usesFutureCityLimit = features->FutureCity->Enabled && city && city->FutureCityAvailable &&
                                     settings.UserDailyRobberyLimitWithFutureCityEnabled > 0;
    return GameData().WorldData->ResourcesRobbed >=
           (usesFutureCityLimit ? settings.UserDailyRobberyLimitWithFutureCityEnabled : settings.UserDailyRobberyLimit);
}

int32_t UnitWrapper::GetCurrentUserRobberyLimit() const {
    const int32_t limit = StaticData::Current()->KnownUsersData->UserRobberyLimit;
    if (!Features()->IsCheatGrabFixed) return limit;
    return limit + Owner().Vip().GetRobberyCounterBonus() +
           (GameData().SkillData ? Owner().Experience().GetAdditionalRobberyCountBonus() : 0);
}

int32_t UnitWrapper::MissileStrikesCounter() const {
    const auto& data = *GameData().WorldData;
    if (data.MissileStrikesCounter != 0 || data.NextAvailableMissileStrikeDate) return data.MissileStrikesCounter;
    // All strikes are available if the player has never used one.
    return StaticData::Current()->KnownUsersData->MissileStrikesLimit;
}

double UnitWrapper::CaravanCapacity() const { return GameData().ConstructionData->CaravanCapacity; }
double UnitWrapper::CaravanSpeed() const { return GameData().ConstructionData->CaravanSpeed; }

int32_t UnitWrapper::GetCaravanUsage(const TradingPayload& payload) const {
    if (payload.DrawingPart) return 1;
    return payload.Resources ? GetCaravanUsage(*payload.Resources) : 0;
}

int32_t UnitWrapper::GetCaravanUsage(const Resources& resources) const {
    const double amount = resources.GetAny();
    return amount == 0 ? 0 : ToInt32(RoundUp(amount / CaravanCapacity()));
}

/// Returns how many caravans the player can still send. The others are on their way, or are reserved for the player's
/// trading offers.
int32_t UnitWrapper::GetFreeCaravansCount() const {
    int32_t count = GameData().ConstructionData->CaravanQuantity;
    if (const auto& center = GameData().TradingCenter; center && center->Offers)
        count -= center->Offers.Sum([](const auto& offer) { return offer->OfferInfo->NumberOfCaravans; });
    return count - Get().Where(UnitIs::ThisUser && UnitIs::TradingPayload).Sum([](const auto& unit) {
        return unit->TradingPayload->NumberOfCaravans;
    });
}

Ref<UserResourceFlow> UnitWrapper::GetResourcesFlow(int64_t userId) const {
    const auto& flows = GameData().WorldData->ResourcesFlow;
    return flows ? flows.FirstOrDefault([&](const auto& flow) { return flow->UserId == userId; }) : nullptr;
}

bool UnitWrapper::CanSendResources(int64_t userId) const {
    const auto flow = GetResourcesFlow(userId);
    return !flow || flow->LimitAndGetBalance(GameData().NormalizationTime) >
                        -StaticData::Current()->KnownUsersData->UserResourcesFlowLimit;
}

bool UnitWrapper::CanRobResources(int64_t userId) const {
    const auto flow = GetResourcesFlow(userId);
    return !flow || flow->LimitAndGetBalance(GameData().NormalizationTime) <
                        StaticData::Current()->KnownUsersData->UserResourcesFlowLimit;
}

/// Within a period of some days, the player can take only a limited amount of resources from the same user. If the
/// limit is reached, the player must wait until the older robberies no longer belong to this period.
std::optional<DateTime> UnitWrapper::GetResourcesFlowRobberyRenewDate(int64_t userId) const {
    const auto flow = GetResourcesFlow(userId);
    const auto configuration = StaticData::Current()->KnownUsersData;
    const int32_t dayCount = flow && flow->DailyResourceFlows ? flow->DailyResourceFlows.Count() : 0;
    double takenResources = 0;
    // Add up the resources, beginning with the last day. If the sum reaches the limit on a day, the player must wait
    // until this day is so long ago that it no longer counts.
    for (int32_t i = dayCount - 1; i >= 0; --i) {
        const auto& day = *flow->DailyResourceFlows[i];
        takenResources += day.Resources;
        if (takenResources >= configuration->UserResourcesFlowLimit)
            return day.Date.AddDays(configuration->UserResourceFlowLimitPeriodDays);
    }
    return std::nullopt;
}

void UnitWrapper::SetPrioritizedResourceTypeId(ResourceTypeId typeId) {
    GameData().Account->PriorityResourceTypeId = typeId;
}

/// Updates the time when the next robbery becomes available. The time is null if all robberies are available. Used
/// robberies become available again one after the other. For example, a player with a limit of 4 robberies gets one of
/// them back every 6 hours.
void UnitWrapper::RefreshNextAvailableRobberyDate(int32_t limit) {
    auto& data = *GameData().WorldData;
    const DateTime now = GameData().NormalizationTime;
    constexpr double HoursPerDay = 24;
    const bool areAllAvailable = data.RobberyCounter >= limit || limit <= 0;
    if (areAllAvailable) return data.NextAvailableRobberyDate.reset();
    const DateTime dueDate = data.NextAvailableRobberyDate.value_or(now);
    const bool isOver = dueDate <= now;
    if (isOver) data.NextAvailableRobberyDate = dueDate.AddHours(HoursPerDay / limit);
}

bool UnitWrapper::DecRobberyCounter() {
    if (Owner().Effect().TryUseEffect(EffectTypeId::AdditionalRobberies, EffectSource::All)) return true;
    auto& data = *GameData().WorldData;
    const int32_t limit = GetCurrentUserRobberyLimit();
    if (data.RobberyCounter < 1) {
        if (data.NextAvailableRobberyDate) return false;
        data.RobberyCounter = limit;  // all robberies are available if the player has never used one
    }
    data.RobberyCounter = std::max(data.RobberyCounter - 1, 0);
    RefreshNextAvailableRobberyDate(limit);
    OnChanged.Enqueue();
    return true;
}

void UnitWrapper::IncRobberyCounter(bool isUndo) {
    auto& data = *GameData().WorldData;
    const int32_t limit = GetCurrentUserRobberyLimit();
    ++data.RobberyCounter;
    RefreshNextAvailableRobberyDate(limit);
    const bool wereAllAvailable = data.RobberyCounter > limit;
    if (wereAllAvailable) {
        data.RobberyCounter = limit;
        // No normal robbery was missing. So an undone robbery must have been one of the additional robberies that an
        // effect allows. Return it to the effect.
        const auto effect =
            isUndo ? Owner().Effect().GetActiveEffectForCurrentUser(EffectTypeId::AdditionalRobberies) : nullptr;
        const bool wasEffectUsed = effect && effect->ActiveState->UsageLeft &&
                                   effect->ActiveState->UsageLeft != effect->ActiveState->UsageTotal;
        if (wasEffectUsed) ++*effect->ActiveState->UsageLeft;
    }
    OnChanged.Enqueue();
}

/// Uses one of the player's missile strikes, which becomes available again after some hours. Does nothing if none is
/// available.
void UnitWrapper::DecMissileStrikeCounter() {
    auto& data = *GameData().WorldData;
    if (MissileStrikesCounter() < 1) return;
    data.MissileStrikesCounter = MissileStrikesCounter() - 1;
    if (!data.NextAvailableMissileStrikeDate)
        data.NextAvailableMissileStrikeDate =
            GameData().NormalizationTime.AddHours(StaticData::Current()->KnownUsersData->MissileCountUpdateHours);
    OnChanged.Enqueue();
}

/// Makes one more missile strike available to the player. If the player still has fewer strikes than the limit, the
/// next one becomes available after some hours.
void UnitWrapper::IncMissileStrikeCounter() {
    auto& data = *GameData().WorldData;
    const auto configuration = StaticData::Current()->KnownUsersData;
    ++data.MissileStrikesCounter;
    if (MissileStrikesCounter() < configuration->MissileStrikesLimit) {
        data.NextAvailableMissileStrikeDate = data.NextAvailableMissileStrikeDate.value_or(GameData().NormalizationTime)
                                                  .AddHours(configuration->MissileCountUpdateHours);
    } else {
        data.NextAvailableMissileStrikeDate.reset();
        data.MissileStrikesCounter = configuration->MissileStrikesLimit;
    }
    OnChanged.Enqueue();
}

/// Also sets `LastTimeVipActivatorUsed` to the current time, as the server does.
void UnitWrapper::RefreshNextAvailableDateByVip(VipUndoState& undoState) {
    const auto& data = GameData().WorldData;
    if (!data) return;
    undoState.PrevLastDateVipActivatorUsed = data->LastTimeVipActivatorUsed;
    undoState.PrevNextAvailableRobberyDate = data->NextAvailableRobberyDate;
    // The VIP level changes the number of robberies only if the server has turned on `IsCheatGrabFixed`. Otherwise, the
    // next robbery becomes available at the same time as before.
    if (Owner().Vip().GetRobberyCounterBonus() != 0 && Features()->IsCheatGrabFixed) RefreshNextAvailableRobberyDate();
    data->LastTimeVipActivatorUsed = GameData().NormalizationTime;
}

void UnitWrapper::UndoRefreshNextAvailableDateByVip(const VipUndoState& undoState) {
    const auto& data = GameData().WorldData;
    if (!data) return;
    data->LastTimeVipActivatorUsed = undoState.PrevLastDateVipActivatorUsed;
    data->NextAvailableRobberyDate = undoState.PrevNextAvailableRobberyDate;
}

/// The player can receive only a limited amount of each resource from other players per day. Returns by how much
/// `resources` exceed this limit. The result is 0 for resources that are below their limit.
static Ref<Resources> GetExcess(const UserGameData& data, const Resources& resources) {
    const auto& receivedToday = data.WorldData->IncomingResourcesToday;
    const auto totalToday = receivedToday ? Resources::Add(resources, *receivedToday) : resources.Clone();
    const auto& limits = *Features()->Unit;
    return Resources::FromTUM(totalToday->Titanite - static_cast<double>(limits.DailyIncomingTitaniteLimit),
                              totalToday->Uranium - static_cast<double>(limits.DailyIncomingUraniumLimit),
                              totalToday->Money - static_cast<double>(limits.DailyIncomingMoneyLimit))
        ->ThresholdMin(*Resources::Empty());
}

bool UnitWrapper::IsDailyLimitExceeded(const Resources& resources) const {
    return GetExcess(GameData(), resources)->IsAnyPositive();
}

Ref<Resources> UnitWrapper::GetResourcesAmountToReturn(const Resources& resources) const {
    return resources.IsEmpty() ? resources.Clone() : GetExcess(GameData(), resources);
}

static Resources& IncomingToday(UserWorldData& data) {
    if (!data.IncomingResourcesToday) data.IncomingResourcesToday = New<Resources>();
    return *data.IncomingResourcesToday;
}

void UnitWrapper::IncIncomingResourcesCounter(const Resources& resources) {
    IncomingToday(*GameData().WorldData).Add(resources);
}
void UnitWrapper::DecIncomingResourcesCounter(const Resources& resources) {
    IncomingToday(*GameData().WorldData).Subtract(resources);
}

}
