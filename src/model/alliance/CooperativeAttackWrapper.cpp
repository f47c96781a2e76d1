/*
 * Keeps the client's view of joint attacks: those the player has planned, stored in the player's
 * world data, and those of the alliance, stored in the alliance's game data. The player's part
 * also holds a counter of attacks left, a recovery date and the next temporary attack id, which
 * adding, cancelling and undoing must keep in step. The player's data may not exist yet, so
 * readers cope with null, while methods that write go through GetInitializedUserAttackData(). The
 * alliance's part is requested by Refresh() and dropped when the player may no longer see it. Two
 * response steps compare the rank before and after a server response to decide if a refresh is
 * needed.
 */
#include "model/alliance/CooperativeAttackWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackRules.h"
#include "model/alliance/GetAllianceCooperativeAttackDataCmd.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitLimits.h"
#include "model/army/UnitWrapper.h"
#include "model/commands/ResponseStep.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/UserWorldData.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

// Null until the player's data is created, so check it before use. Reading through this method
// doesn't create the data.
const Ref<UserCooperativeAttackData>& CooperativeAttackWrapper::UserData() const {
    return GameData().WorldData->CooperativeAttackData;
}

// Attacks that are still in the player's data are hidden while the player has no alliance. A null
// list goes through OrEmpty(), so FindUserCooperativeAttack() can search the result without a null
// check.
List<Ref<UserCooperativeAttack>> CooperativeAttackWrapper::GetUserCooperativeAttacks() const {
    return OrEmpty(Owner().Alliance().HasAlliance() && UserData() ? UserData()->Attacks : nullptr);
}

List<Ref<AllianceCooperativeAttack>> CooperativeAttackWrapper::GetAllianceCooperativeAttacks() const {
    const auto data = Alliance() ? Alliance()->GameData->CooperativeAttackData : nullptr;
    return OrEmpty(Owner().Alliance().HasAlliance() && data ? data->Attacks : nullptr);
}

Ref<UserCooperativeAttack> CooperativeAttackWrapper::FindUserCooperativeAttack(int64_t attackId) const {
    return GetUserCooperativeAttacks().FirstOrDefault([&](const auto& attack) { return attack->Id == attackId; });
}

// Compares both ids, because NextAttackId() counts within the data of one player. The attack id
// alone may not tell the attacks of two initiators apart. Returns null if nothing matches.
Ref<AllianceCooperativeAttack> CooperativeAttackWrapper::FindAllianceCooperativeAttack(int64_t initiatorId,
                                                                                       int64_t attackId) const {
    return GetAllianceCooperativeAttacks().FirstOrDefault(
        [&](const auto& attack) { return attack->InitiatorUserId == initiatorId && attack->AttackId == attackId; });
}

int32_t CooperativeAttackWrapper::GetAvailableAttacksCount() const {
    if (!Owner().Alliance().HasAlliance()) return 0;
    // The player can start up to `DailyCooperativeAttacks` joint attacks per day. Before the first one, the player has
    // no data about joint attacks, so none of them is used up.
    return UserData() ? UserData()->AttacksAvailable
                      : StaticData::Current()->CooperativeAttackData->DailyCooperativeAttacks;
}

// Null if no recovery is running, which is also the case before the player's first attack.
std::optional<DateTime> CooperativeAttackWrapper::NextAvailableAttackDate() const {
    return Owner().Alliance().HasAlliance() && UserData() ? UserData()->NextAvailableAttackDate : std::nullopt;
}

// Refresh() sends this number with its request. It is 0 without data, and so also after Refresh()
// has dropped the data.
int64_t CooperativeAttackWrapper::AllianceCooperativeAttackDataRevision() const {
    const auto data = Alliance() ? Alliance()->GameData->CooperativeAttackData : nullptr;
    return data ? data->Revision : 0;
}

// The limits come from the player's own technologies. `AttackConsumption` can be without a value,
// so test it before reading it. `AdditionalSlots` is added to the default number of open slots:
// with a default of 2 and 1 additional slot, a new attack starts with 3 open slots.
CooperativeAttackLimits CooperativeAttackWrapper::GetLimits() const {
    const auto& technologies = Owner().Technologies();
    const auto army = technologies.GetArmySizeLimit();
    return {.AttackConsumption = army.CooperativeAttackLimit,
            .OwnConsumption = army.SinglePvpLimit,
            .AdditionalSlots = technologies.GetCooperativeAdditionalSlotCount()};
}

double CooperativeAttackWrapper::GetOwnUnitsAttackConsumption(int64_t initiatorId, int64_t attackId) const {
    return Owner().Units().GetUserUnitsConsumption(initiatorId, attackId)->Money;
}

// Searches only the attacks that the player has planned, so the result is null for the attack of
// another member. It is also null if `ownerUserId` has no slot or the slot has no troops data.
// Free slots have no `UserId` and never match.
Dictionary<int32_t, int32_t> CooperativeAttackWrapper::GetTroopsTierInfo(int64_t attackId, int64_t ownerUserId) const {
    const auto attack = FindUserCooperativeAttack(attackId);
    if (!attack || !attack->Slots) return nullptr;
    const auto slot = attack->Slots.FirstOrDefault([&](const auto& each) { return each->UserId == ownerUserId; });
    return slot && slot->TroopsInfo ? slot->TroopsInfo->TierIdToLevel : nullptr;
}

/// Returns the player's data about joint attacks. Creates the data if the player has never started such an attack. The
/// new data contains the full number of attacks that a player can start per day.
UserCooperativeAttackData& CooperativeAttackWrapper::GetInitializedUserAttackData() {
    // A reference to the stored pointer, so that the assignment below puts the new object into the
    // world data.
    auto& data = GameData().WorldData->CooperativeAttackData;
    if (!data) {
        data = New<UserCooperativeAttackData>();
        data->AttacksAvailable = StaticData::Current()->CooperativeAttackData->DailyCooperativeAttacks;
    }
    // Checked separately, because existing data can also lack a list, and the callers add to it
    // without a null check.
    if (!data->Attacks) data->Attacks = List<Ref<UserCooperativeAttack>>::New();
    return *data;
}

// Doesn't advance the counter; AddCooperativeAttack() does. So read the id before adding the
// attack. It is temporary, as the server's id replaces it later.
int64_t CooperativeAttackWrapper::NextAttackId() { return GetInitializedUserAttackData().NextScheduledAttackId; }

void CooperativeAttackWrapper::SetNextAvailableAttackDate(std::optional<DateTime> date) {
    GetInitializedUserAttackData().NextAvailableAttackDate = date;
}

void CooperativeAttackWrapper::AddCooperativeAttack(const Ref<UserCooperativeAttack>& attack) {
    auto& data = GetInitializedUserAttackData();
    ++data.NextScheduledAttackId;
    data.Attacks.Add(attack);
    DecAttackCounter(/*updateNextAttackDate=*/true);
}

// Exact reverse of AddCooperativeAttack(). If the next id was 5, adding makes it 6, and this makes
// it 5 again for the next attempt.
void CooperativeAttackWrapper::UndoAddCooperativeAttack(const Ref<UserCooperativeAttack>& attack) {
    --GetInitializedUserAttackData().NextScheduledAttackId;
    CancelCooperativeAttack(attack);
}

// Leaves the id counter alone, unlike the undo above, so the id of a cancelled attack isn't given
// out again.
void CooperativeAttackWrapper::CancelCooperativeAttack(const Ref<UserCooperativeAttack>& attack) {
    GetInitializedUserAttackData().Attacks.Remove(attack);
    IncAttackCounter(/*updateNextAttackDate=*/false);
}

// With the ids 4, 7 and 9 in the list, two are lower than 8, so attack 8 goes to index 2, between
// 7 and 9. The recovery date isn't touched. If cancelling has cleared it,
// SetNextAvailableAttackDate() must restore it.
void CooperativeAttackWrapper::UndoCancelCooperativeAttack(const Ref<UserCooperativeAttack>& attack) {
    auto& attacks = GetInitializedUserAttackData().Attacks;
    // The list is sorted by id, so insert the attack after those with a lower id.
    attacks.Insert(attacks.Count([&](const auto& other) { return other->Id < attack->Id; }), attack);
    DecAttackCounter(/*updateNextAttackDate=*/false);
}

void CooperativeAttackWrapper::DecAttackCounter(bool updateNextAttackDate) {
    auto& data = GetInitializedUserAttackData();
    // Starts the recovery only if none is running. Otherwise, each further attack would postpone
    // the date of the next free one.
    if (updateNextAttackDate && !data.NextAvailableAttackDate)
        data.NextAvailableAttackDate = AppModel::ServerTime().UtcNow().AddMinutes(
            StaticData::Current()->CooperativeAttackData->CooperativeAttackRecoveryMinutes);
    // There is no lower bound here. ScheduleCooperativeAttackCmd::Validate() refuses a new attack
    // when fewer than one is left.
    --data.AttacksAvailable;
}

/// The player can start up to `DailyCooperativeAttacks` joint attacks, and then gets one more each
/// `CooperativeAttackRecoveryMinutes`.
void CooperativeAttackWrapper::IncAttackCounter(bool updateNextAttackDate) {
    const auto configuration = StaticData::Current()->CooperativeAttackData;
    auto& data = GetInitializedUserAttackData();
    // The counter stops at the daily number. At that number nothing is left to recover, so the
    // date is cleared. Otherwise, the next date is counted from the old date and not from the
    // current time, so a late call doesn't shift the schedule. With a daily number of 3, going
    // from 1 to 2 moves the date by one interval, and going from 2 to 3 clears it.
    if (data.AttacksAvailable < configuration->DailyCooperativeAttacks) ++data.AttacksAvailable;
    if (data.AttacksAvailable >= configuration->DailyCooperativeAttacks)
        data.NextAvailableAttackDate.reset();
    else if (updateNextAttackDate && data.NextAvailableAttackDate)
        data.NextAvailableAttackDate =
            data.NextAvailableAttackDate->AddMinutes(configuration->CooperativeAttackRecoveryMinutes);
}

void CooperativeAttackWrapper::Refresh() {
    const auto& alliance = Owner().Alliance();
    if (!alliance.HasAlliance()) return;
    // Members with the lowest rank or in their trial period don't see joint attacks. A lower number means a higher
    // rank. While the rank isn't known yet, assume that the player can take part.
    const auto rank = alliance.UserRankId();
    const bool canTakePart = (!rank || *rank < AllianceMemberRankId::Trainee) && !alliance.UserIsTrial();
    if (canTakePart) {
        New<GetAllianceCooperativeAttackDataCmd>(alliance.Id(), alliance.SegmentId(),
                                                 AllianceCooperativeAttackDataRevision())
            ->DisableErrorPopup()
            ->Execute();
    } else if (auto& data = Alliance()->GameData->CooperativeAttackData) {
        // `data` refers to the stored pointer, so this drops the alliance's attacks themselves.
        // Listeners are only told if there was something to drop.
        data = nullptr;
        OnChanged.Enqueue();
    }
}

void CooperativeAttackWrapper::UpdateAllianceCooperativeAttackData(UserEditGuard& user,
                                                                   const Ref<AllianceCooperativeAttackData>& received) {
    // The player may have no alliance when the data arrives. Then there is no place to store it.
    if (!Alliance()) return;
    UpdatableUtils::Update(user, Alliance()->GameData->CooperativeAttackData, received,
                           [this](UserEditGuard&) { OnChanged.Enqueue(); });
}

void CooperativeAttackWrapper::RememberRank() { _rank = Owner().Alliance().UserRankId(); }

// Compares the current rank with the one from RememberRank(). A change between two ranks that can
// both take part needs no new request.
void CooperativeAttackWrapper::RefreshOnNewRank() {
    const auto rank = Owner().Alliance().UserRankId();
    const auto canTakePart = [](auto someRank) { return someRank && *someRank < AllianceMemberRankId::Trainee; };
    // An unknown rank counts as unable to take part here, but Refresh() treats it as able. So the
    // first comparison is needed too: when an unknown rank turns out to be `Trainee`,
    // `canTakePart` is false both times, yet Refresh() must now drop the data.
    const auto hasChanged = rank.has_value() != _rank.has_value() || canTakePart(rank) != canTakePart(_rank);
    if (hasChanged && CooperativeAttackRules::IsEnabled()) Refresh();
}

// Must run before the response changes the player's rank. Otherwise, `_rank` would already hold
// the new rank, and RefreshOnNewRank() would find no difference.
VANTREL_RESPONSE_STEP(AllianceRank, [](UserEditGuard& user, const Ref<ResponseDto>&) {
    user.Alliance().CooperativeAttack().RememberRank();
})

VANTREL_RESPONSE_STEP(CooperativeAttack, [](UserEditGuard& user, const Ref<ResponseDto>&) {
    user.Alliance().CooperativeAttack().RefreshOnNewRank();
})

}
