/*
 * Keeps loaded ratings and prizes in memory, in dictionaries that share one lock. Rows arrive
 * through Update(), get their places in SetPositions() and are merged by MergeItems() into the
 * rows already cached. Cached objects are replaced, not edited, so getters need the lock only for
 * the lookup, and a caller can go on reading an object after a newer one is stored. The functions
 * at the end calculate the rating types of tournaments. Code that stores a rating and code that
 * reads it must use the same function, or the lookup finds nothing.
 */
#include "model/quests/RatingManager.h"

#include "base/Register.h"
#include "core/ModelManager.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserPrize.h"
#include "model/quests/BonusScale.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/RatingOutput.h"
#include "model/quests/RatingWinners.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/QuietRequest.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_MANAGER(Ratings, RatingManager, .OnStop = &RatingManager::Clear)

VANTREL_TYPE(TournamentPrize, Object,
    FIELD(UserRatingToBonuses, "lrb"),
    FIELD(AllianceRatingToBonuses, "larb"),
    FIELD(GroupRatingBonuses, "lsrb"),
    FIELD(SuperleagueBonuses, "lgrb"))

static constexpr TimeSpan AllianceUsersUpdateTimeout = TimeSpan(5 * TimeSpan::TicksPerMinute);

// Takes the time from the server's clock, the same clock that GetUserRatingsCmd compares it with.
// The field is const, so fresh ratings need a new object to get a new time.
UserRatings::UserRatings() : LastUpdateTime(AppModel::ServerTime().UtcNow()) {}

/// The server sends the rows of a rating without their places. Returns copies of the rows with their places. Usually
/// the places are consecutive, and `StartPosition` is the first one. Otherwise `ItemPositions` contains the place of
/// each row.
static List<Ref<const RatingItem>> SetPositions(const RatingTop& top) {
    auto numbered = List<Ref<const RatingItem>>::New(top.Items.Count());
    for (int32_t i = 0; i < top.Items.Count(); ++i) {
        const auto item = New<RatingItem>(*top.Items[i]);
        // With StartPosition 21, the row at index 2 gets place 23. With ItemPositions {5, 9}, the
        // row at index 1 gets place 9.
        item->Position = top.ItemPositions ? top.ItemPositions[i] : top.StartPosition + i;
        numbered.Add(item);
    }
    return numbered;
}

/// Adds loaded rows to the cached rows of a rating. If a player or alliance already has a row, it is replaced, but
/// keeps its old `Time`. All other rows are added to the end.
static void MergeItems(List<Ref<const RatingItem>>& items, const List<Ref<const RatingItem>>& added) {
    for (const auto& item : added) {
        // Rows are matched by id, not by place. A replaced row keeps its index and new rows go to
        // the end, so the order of the list follows the loading. The place of a row is in its
        // Position.
        const int32_t index = items.FindIndex([&](const auto& each) { return each->EntityId == item->EntityId; });
        if (index < 0) {
            items.Add(item);
            continue;
        }
        const auto updated = New<RatingItem>(*item);
        updated->Time = items[index]->Time;
        items[index] = updated;
    }
}

/// If nothing is cached yet, also stores an empty page. GetRatingTop() then returns an empty rating instead of null,
/// which would mean that the rating wasn't loaded yet.
void RatingManager::Update(RatingPeriod period, RatingType type, const Ref<RatingTop>& added) {
    const auto items = added->Items ? SetPositions(*added) : nullptr;
    const MonitorLock lock(_lock);
    auto& cachedTop = RatingsOf(period).Tops.GetOrAdd(type);
    if (cachedTop && !items) return;
    // Screens may still use the cached object, so change a copy and store it.
    const auto top = New<RatingTop>(cachedTop ? *cachedTop : *added);
    // Only the rows are merged. The other fields, such as StartPosition, stay those of the page
    // that was stored first. This is why SetPositions() writes the place into each row.
    if (cachedTop && cachedTop->Items) {
        // MergeItems() edits the list it gets, and the list of the cached object must not change,
        // so it gets a clone.
        top->Items = cachedTop->Items.Clone();
        MergeItems(top->Items, items);
    } else {
        top->Items = items;
    }
    cachedTop = top;
}

// With `isWhole`, the old rows are removed first, so that players or alliances that are no longer
// in the rating disappear. Ratings that the response doesn't contain stay cached either way.
void RatingManager::Update(RatingPeriod period, const RatingOutput& output, bool isWhole) {
    if (output.Tops)
        for (const auto& top : output.Tops) {
            if (isWhole) {
                // This lock ends with the block, before the other Update() takes the lock itself.
                const MonitorLock lock(_lock);
                RatingsOf(period).Tops.Remove(top.Key);
            }
            Update(period, top.Key, top.Value);
        }
    AppModel::UserNotes().Update(output.UserNotes);
    AppModel::UserNotes().Update(output.AllianceOwners);
    AppModel::AllianceNotes().Update(output.UserAlliances);
    AppModel::AllianceNotes().Update(output.AllianceNotes);
}

// A missing rating gives 0 points and place 0. A period other than AllTime and ThisWeek gets the
// values of last week.
static UserRatingEntity GetPeriodRating(const Ref<UserRating>& rating, RatingPeriod period) {
    if (!rating) return {};
    if (period == RatingPeriod::AllTime) return {rating->AllTimePoints, rating->AllTimePlace};
    if (period == RatingPeriod::ThisWeek) return {rating->ThisWeekPoints, rating->ThisWeekPlace};
    return {rating->LastWeekPoints, rating->LastWeekPlace};
}

/// Stores the places of one player in all personal ratings.
void RatingManager::Update(int64_t userId, const UserRatingsOutput& output) {
    const bool hasFutureRaids = Features()->FutureCity->Enabled;
    for (const auto period : {RatingPeriod::AllTime, RatingPeriod::ThisWeek, RatingPeriod::LastWeek}) {
        const auto ratings = New<UserRatings>();
        ratings->AttackerRating = GetPeriodRating(output.AttackerRating, period);
        ratings->DefenderRating = GetPeriodRating(output.DefenderRating, period);
        ratings->RobberRating = GetPeriodRating(output.RobberRating, period);
        ratings->RaidsRating = GetPeriodRating(output.RaidsRating, period);
        // While the feature is disabled, this entry keeps its default of 0 points and place 0,
        // whatever the server sent.
        if (hasFutureRaids) ratings->FutureRaidsRating = GetPeriodRating(output.FutureRaidsRating, period);
        const MonitorLock lock(_lock);
        RatingsOf(period).Users.Set(userId, ratings);
    }
}

void RatingManager::UpdatePrizes(RatingType type, const List<Ref<const UserPrize>>& prizes) {
    const MonitorLock lock(_lock);
    _prizes.Set(type, prizes);
}

void RatingManager::UpdateTournamentPrizes(int32_t prototypeId, const Ref<const TournamentPrize>& prize) {
    const MonitorLock lock(_lock);
    _tournamentPrizes.Set(prototypeId, prize);
}

void RatingManager::Clear() {
    const MonitorLock lock(_lock);
    // Assigning {} creates new dictionaries through the initializers of Period. Rating objects
    // that callers already hold stay as they are.
    for (auto& period : _periods) period = {};
    _prizes.Clear();
    _tournamentPrizes.Clear();
    // This also drops the pauses between requests, so the members' points can be requested at once
    // after a clear.
    _membersRequests.Clear();
}

Ref<const RatingTop> RatingManager::GetRatingTop(RatingPeriod period, RatingType type) const {
    const MonitorLock lock(_lock);
    return RatingsOf(period).Tops.GetValueOrDefault(type);
}

// The search runs after GetRatingTop() has released the lock. This works because Update() stores a
// new object instead of changing the cached one.
Ref<const RatingItem> RatingManager::GetRatingItem(RatingPeriod period, RatingType type, int64_t entityId) const {
    const auto top = GetRatingTop(period, type);
    if (!top || !top->Items) return nullptr;
    return top->Items.FirstOrDefault([&](const auto& item) { return item->EntityId == entityId; });
}

// Position is itself optional, so an empty result means that the row isn't cached or that it has
// no place.
std::optional<int32_t> RatingManager::GetPosition(RatingPeriod period, RatingType type, int64_t entityId) const {
    const auto item = GetRatingItem(period, type, entityId);
    return item ? item->Position : std::nullopt;
}

std::optional<int64_t> RatingManager::GetPoints(RatingPeriod period, RatingType type, int64_t entityId) const {
    const auto item = GetRatingItem(period, type, entityId);
    return item ? std::optional(item->Points) : std::nullopt;
}

Ref<const UserRatings> RatingManager::GetUserRating(int64_t userId, RatingPeriod period) const {
    const MonitorLock lock(_lock);
    return RatingsOf(period).Users.GetValueOrDefault(userId);
}

/// Returns the element at this index, or null if the index is out of range or the list is null.
template <class T>
static T At(const List<T>& list, int32_t index) {
    return list && index >= 0 && index < list.Count() ? list[index] : T();
}

List<Ref<const UserPrize>> RatingManager::GetPrizes(RatingType type) const {
    const MonitorLock lock(_lock);
    return _prizes.GetValueOrDefault(type);
}

Ref<const UserPrize> RatingManager::GetPrize(RatingType type, int32_t position) const {
    return At(GetPrizes(type), position);
}

Ref<const TournamentPrize> RatingManager::GetTournamentPrizes(int32_t prototypeId) const {
    const MonitorLock lock(_lock);
    return _tournamentPrizes.GetValueOrDefault(prototypeId);
}

// Leagues start at 1 and the list at 0, so league 1 reads index 0. A `leagueId` of 0 becomes -1,
// for which At() returns null.
Ref<const BonusScale> RatingManager::GetTournamentUserPrize(int32_t prototypeId, int32_t leagueId) const {
    const auto prize = GetTournamentPrizes(prototypeId);
    return prize ? At(prize->UserRatingToBonuses, leagueId - 1) : nullptr;
}

Ref<const BonusScale> RatingManager::GetTournamentGroupPrize(int32_t prototypeId, int32_t groupId) const {
    const auto prize = GetTournamentPrizes(prototypeId);
    // An entry here is a group, not a scale, so it needs its own null check before its Bonuses are
    // read.
    const auto group = prize ? At(prize->GroupRatingBonuses, groupId - 1) : nullptr;
    return group ? group->Bonuses : nullptr;
}

Ref<const BonusScale> RatingManager::GetTournamentAlliancePrize(int32_t prototypeId, int32_t leagueId,
                                                                bool lastIsDefault) const {
    const auto prize = GetTournamentPrizes(prototypeId);
    // An empty list has to be ruled out here, because Last() below needs at least one element.
    if (!prize || prize->AllianceRatingToBonuses.IsNullOrEmpty()) return nullptr;
    const auto& scales = prize->AllianceRatingToBonuses;
    // With three scales, league 5 gets the third one if `lastIsDefault` is true, and null
    // otherwise. League 0 gets null in both cases, since only leagues above the count use the
    // default.
    return lastIsDefault && leagueId > scales.Count() ? scales.Last() : At(scales, leagueId - 1);
}

Ref<const BonusScale> RatingManager::GetTournamentSuperLeaguePrize(int32_t prototypeId) const {
    const auto prize = GetTournamentPrizes(prototypeId);
    return prize ? prize->SuperleagueBonuses : nullptr;
}

List<Ref<const UserPrize>> RatingManager::GetTournamentRatingBonuses(const Ref<const Quest>& quest,
                                                                     const Ref<QuestCompletionTournament>& completion) {
    // A negative position means that the player has no place yet. Position 0 is a real place, the
    // first one, and must pass this check.
    if (!quest || !completion || completion->UserRatingPosition < 0) return nullptr;
    const auto scale = At(quest->TournamentUserRatingToBonuses, completion->UserLeague - 1);
    // The position counts from 0, but the scale is asked for places from 1, so position 0 looks up
    // place 1.
    return scale ? scale->GetNext(completion->UserRatingPosition + 1, nullptr) : nullptr;
}

// The towers setting is checked first: without towers, the level is used even if influence is
// enabled.
RatingType RatingManager::AllianceRatingType() {
    const auto features = Features();
    if (!features->Towers->Enabled) return RatingType::AllianceLevel;
    return features->Alliance->InfluenceEnabled ? RatingType::AllianceInfluence : RatingType::AllianceTerritory;
}

// The first call for an alliance and tournament creates the request object, and later calls get
// the same one while `changed` stays equal. A different value, even an earlier one, replaces it
// and so ends the pause.
Ref<QuietRequest> RatingManager::CheckIfRatingUpdatePossible(int64_t allianceId, int32_t prototypeId,
                                                             DateTime changed) {
    const MonitorLock lock(_lock);
    // These references point into the dictionary, so the lock must be held until the function
    // returns.
    auto& [request, previousChange] = _membersRequests.GetOrAdd(GetAllianceUsersRatingId(prototypeId, allianceId));
    if (!request || previousChange != changed)
        request = New<QuietRequest>(AllianceUsersUpdateTimeout, QuietRequest::ShortPause);
    previousChange = changed;
    return request->CanSend() ? request : nullptr;
}

// RatingType is based on int64_t, so it can hold numbers that the enum doesn't list. Quest 1234
// and league 3 give 123403. The product is calculated in 64 bits, as it can exceed int32_t for
// large prototype ids.
RatingType RatingManager::GetUserLeagueRatingId(int32_t prototypeId, int32_t leagueId) noexcept {
    return RatingType(int64_t{prototypeId} * 100 + leagueId);
}
// Quest 1234 and league 3 give 2'000'123'403. The offset keeps these types above those of
// GetUserLeagueRatingId() as long as prototype ids are below 20'000'000.
RatingType RatingManager::GetAllianceLeagueRatingId(int32_t prototypeId, int32_t leagueId) noexcept {
    return RatingType(MinAllianceLeagueRatingId + int64_t{prototypeId} * 100 + leagueId);
}
// Quest 1234 and league 2 give 1234002.
RatingType RatingManager::GetUserGroupLeagueRatingId(int32_t prototypeId, int32_t league) noexcept {
    return RatingType(int64_t{prototypeId} * 1000 + league);
}
// Uses league 0 of the group formula, so quest 1234 gives 1234000.
RatingType RatingManager::GetSuperLeagueRatingId(int32_t prototypeId) noexcept {
    return GetUserGroupLeagueRatingId(prototypeId, 0);
}
// Quest 1234 and alliance 567 give 1'234'000'567. CheckIfRatingUpdatePossible() uses the same
// number as the key of its requests.
RatingType RatingManager::GetAllianceUsersRatingId(int32_t prototypeId, int64_t allianceId) noexcept {
    return RatingType(allianceId + int64_t{prototypeId} * 1'000'000);
}

// Calls `selector` for leagues 1 to LeaguesCount, so the result has six types, in the order of the
// leagues.
static List<RatingType> GetRatingsTypes(int32_t prototypeId, RatingType (*selector)(int32_t, int32_t)) {
    auto types = List<RatingType>::New();
    for (int32_t league = 1; league <= RatingManager::LeaguesCount; ++league) types.Add(selector(prototypeId, league));
    return types;
}
List<RatingType> RatingManager::GetUserLeagueRatingIds(int32_t prototypeId) {
    return GetRatingsTypes(prototypeId, &GetUserLeagueRatingId);
}
// For quest 1234, these are 2'000'123'401 to 2'000'123'406.
List<RatingType> RatingManager::GetTournamentsAllianceRatingIds(int32_t prototypeId) {
    return GetRatingsTypes(prototypeId, &GetAllianceLeagueRatingId);
}

}
