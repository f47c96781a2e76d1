/*
 * Decides whether a player may take part in, strengthen or extend a joint attack, and bundles what
 * the player sends into one payload. The checks read the player's data and the static
 * configuration, change nothing and report a failure by throwing, so they can run before an edit
 * begins. A share merges base and bunker troops once, in its constructor, and its emptiness,
 * upkeep and travel time are then computed from this payload. Only RemoveFromBase() changes the
 * player's data, and for this it needs the bunker troops that the share also keeps apart.
 */
#include "model/alliance/CooperativeAttackRules.h"

#include "base/text/Format.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

// Missing settings count as disabled. Both flags must be set, so turning off scheduled attacks
// alone is enough to disable the feature.
bool CooperativeAttackRules::IsEnabled() {
    const auto& settings = Features()->Unit->CooperativeAttack;
    return settings && settings->Enabled && settings->ScheduledAttackEnabled;
}

void CooperativeAttackRules::CheckEnabled() {
    if (!IsEnabled())
        throw ClientLogicException(ErrorCode::CooperativeAttack_Disabled, "Cooperative attacks are disabled");
}

/// New members can't take part during their trial period or while they have the lowest rank.
void CooperativeAttackRules::CheckMember(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    // The rank can be missing, so the next check must come before the comparison that dereferences
    // it.
    const auto rank = alliance.UserRankId();
    if (!alliance.HasAlliance() || !rank)
        throw ClientLogicException(ErrorCode::CooperativeAttack_UserNotInAlliance, "User is not in alliance");
    // Trainees can't take part. Lower ranks have higher numbers.
    if (*rank >= AllianceMemberRankId::Trainee)
        throw ClientLogicException(ErrorCode::CooperativeAttack_UserNotInAlliance, "User does not have permissions");
    // Tested after the rank, so a trainee in the trial period gets the error about permissions
    // instead of this one.
    if (alliance.UserIsTrial())
        throw ClientLogicException(ErrorCode::Alliance_CannotInitiateAttackInTrialPeriod, "User is in trial period");
}

/// Throws if this general can't lead troops in a joint attack. The general must be alive and at home, and must not be
/// active. Active generals strengthen the base and can't leave it. Some types of generals can never take part.
static void CheckGeneral(const UserReadGuard& user, int64_t id) {
    const auto general = user.Generals().Get(id);
    if (!general) throw ClientLogicException(ErrorCode::Generals_GeneralNotFound, "General not found!");
    if (general->IsDead()) throw ClientLogicException(ErrorCode::Generals_GeneralIsDead, "General is dead!");
    if (user.Generals().ActiveGenerals().Contains(id))
        throw ClientLogicException(ErrorCode::Generals_GeneralIsActive, "General is active");
    // Participation must be allowed explicitly: a type without usage or battle data is rejected
    // like one whose flag is false.
    const auto usage = StaticData::Current()->GeneralsData->GetType(static_cast<int32_t>(general->TypeId))->UsageInfo;
    if (!usage || !usage->BattleUsage || !usage->BattleUsage->CanParticipateCooperativeAttack)
        throw ClientLogicException(ErrorCode::Generals_GeneralCannotPerformThisAction, "Cannot send this general!");
    // A general who belongs to one of the units in the player's list counts as away, even if that
    // unit has nothing to do with a joint attack.
    if (user.Units().Get().Any(UnitIs::WithGeneral(id)))
        throw ClientLogicException(ErrorCode::Generals_GeneralNotFound, "General is away");
}

// A missing squad or id list passes, because troops can be sent without generals. Otherwise the
// first unsuitable general ends the check with its own error.
void CooperativeAttackRules::CheckGenerals(const UserReadGuard& user, const Ref<GeneralsSquad>& generals) {
    if (!generals || !generals->GeneralIds) return;
    for (const int64_t id : generals->GeneralIds) CheckGeneral(user, id);
}

void CooperativeAttackRules::CheckOwnConsumption(const UserReadGuard& user, double consumption) {
    // The limit is compared with a positive amount, so the sign is flipped: troops with a
    // consumption of -500 are tested as 500.
    if (user.Alliance().CooperativeAttack().GetLimits().OwnConsumption.IsExceededBy(-consumption))
        throw ClientLogicException("Single pvp limit overflow");
}

Ref<const BlackMarketItem> CooperativeAttackRules::GetItem(BlackMarketItemId itemId) {
    return StaticBlackMarketData::Find(itemId);
}

void CooperativeAttackRules::CheckItem(const UserReadGuard& user, BlackMarketItemId itemId) {
    const auto id = static_cast<int32_t>(itemId);
    if (!user.BlackMarket().HasItems(id))
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, Format("Item not exists:{0}", id));
}

void CooperativeAttackRules::CheckSlot(int32_t slotId) {
    // AllSlots is -1, directly below the first slot id 0, so one comparison covers both. If
    // MaxOpenedSlots were 5, the values -1 to 4 would pass, and -2 and 5 would throw.
    if (slotId < AllSlots || slotId >= StaticData::Current()->CooperativeAttackData->MaxOpenedSlots)
        throw ClientLogicException(ErrorCode::CooperativeAttack_SendUnitSlotInvalidParameter,
                                   "Invalid parameter slot id");
}

// The id is used directly as an index into the price list. Callers must handle AllSlots before
// this, although CheckSlot() accepts it, because -1 has no entry.
Ref<const Resources> CooperativeAttackRules::GetSlotPrice(int32_t slotId) {
    return Resources::FromGoldMoney(StaticData::Current()->CooperativeAttackData->SlotsPrices[slotId]);
}

void CooperativeAttackRules::CheckSlotPrice(const UserReadGuard& user, int32_t slotId) {
    if (!user.Resources().IsEnough(GetSlotPrice(slotId)))
        throw ClientLogicException(ErrorCode::Generic_NotEnoughResources, "Not enough resources");
}

/// Combines the troops from the base, the troops from the bunker and their generals, because they travel as one unit.
/// Each parameter can be null.
static Ref<TroopsPayload> MakePayload(const Ref<Troops>& troops, const Ref<Troops>& bunkerTroops,
                                      const Ref<GeneralsSquad>& generals) {
    const auto payload = New<TroopsPayload>();
    // Summing into a new object leaves both parameters unchanged. It also means that Troops is
    // never null, even for a share of generals only, and GetConsumption() relies on this.
    payload->Troops = New<Troops>();
    if (troops) payload->Troops->AddTroops(*troops);
    if (bunkerTroops) payload->Troops->AddTroops(*bunkerTroops);
    payload->GeneralsSquad = generals;
    return payload;
}

// The merged payload no longer shows which troops came from the bunker, so these are also stored
// separately for RemoveFromBase().
CooperativeAttackShare::CooperativeAttackShare(const Ref<Troops>& troops, const Ref<Troops>& bunkerTroops,
                                               const Ref<GeneralsSquad>& generals)
    : Payload(MakePayload(troops, bunkerTroops, generals)), BunkerTroops(bunkerTroops) {}

// Generals alone are enough for a share, so it's empty only if both troops and generals are
// missing.
bool CooperativeAttackShare::IsEmpty() const { return !Payload->HasOwnerTroops() && !Payload->HasNonSupportGenerals(); }

double CooperativeAttackShare::GetConsumption(const UserReadGuard& user) const {
    // Only the troops are passed on, so generals add nothing to the amount that is checked against
    // the limit.
    return user.Troops().GetPureTroopsConsumption(*Payload->Troops)->Money;
}

TimeSpan CooperativeAttackShare::GetTravelTime(const UserReadGuard& user, int64_t targetId, const MapPos& target,
                                               bool withBunkerTroops) const {
    // The player's own map position must be known here, because it's dereferenced as the start of
    // the route.
    const UnitRoute route{*user.MapPos(), target, targetId, MapObjectTypeId::UserOrLocation};
    // Without troops, the time is computed from the generals, and withBunkerTroops has no effect.
    return Payload->HasOwnerTroops() ? user.Units().GetTimeSpan(*Payload, route, /*isOwnTroops=*/true, withBunkerTroops)
                                     : user.Units().GetGeneralsTimeSpan(Payload, route);
}

void CooperativeAttackShare::RemoveFromBase(UserEditGuard& user, Unit& unit) const {
    // A unit that carries only generals takes nothing from the base or bunker.
    if (!unit.TroopsPayload || !unit.TroopsPayload->HasOwnerTroops()) return;
    user.Units().Load(unit, BunkerTroops);
    // Troops in the bunker form a unit of their own, so the share's part must be deducted there
    // too. This is skipped if no such unit exists or none of its troops were sent.
    const auto bunker = user.Units().FindInBunkerUnit();
    if (bunker && BunkerTroops) user.Units().RemoveTroops(bunker, *BunkerTroops);
}

}
