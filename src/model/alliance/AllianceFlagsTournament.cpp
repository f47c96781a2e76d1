#include <algorithm>
#include <cstdlib>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/UserWrapper.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

static List<int32_t> GetFlagWeights() { return OrEmpty(Features()->AllianceCityFlag->AllianceFlagsWeights); }

static List<Ref<AllianceCityFlag>> GetFlags(const LocationNote& city, int32_t tournamentId) {
    return OrEmpty(city.CityInfo->TournamentFlags).Where([&](const auto& flag) {
        return flag->TournamentId == tournamentId;
    });
}

/// A tournament is a kind of quest. Returns the player's results in it, or null if the quest isn't a tournament.
static Ref<QuestCompletionTournament> GetTournament(const QuestState& state) {
    const auto completion =
        OrEmpty(state.Completions).FirstOrDefault([](const auto& each) { return !!each->Tournament; });
    return completion ? completion->Tournament : nullptr;
}

/// A tournament is a kind of quest. Returns the player's progress in the tournament in which alliances take flags from
/// each other's cities. If there are several such tournaments, returns the last one in the player's list. Returns null
/// if there is none.
Ref<QuestState> AllianceTacticsWrapper::GetTournamentQuestState() const {
    return Owner().GlobalEvents().Tournaments().LastOrDefault([&](const auto& state) {
        const auto quest = GetTournament(*state) ? Owner().Quests().GetQuestById(state->QuestId) : nullptr;
        return quest && OrEmpty(quest->StatisticsWeights).Any([](const auto& item) {
            return item->StatsType == TournamentStatsType::AllianceCityFlags;
        });
    });
}

std::optional<int32_t> AllianceTacticsWrapper::GetActiveTournamentPrototypeId() const {
    const auto state = GetTournamentQuestState();
    return state ? std::optional(state->PrototypeId) : std::nullopt;
}

/// Returns true if the city takes part in the tournament in which alliances take flags from each other's cities. Cities
/// that are too small or too new don't take part, and neither do cities of alliances that are being deleted.
bool AllianceTacticsWrapper::IsAllianceCityInTournament(const City& city) const {
    const auto state = GetTournamentQuestState();
    if (!city || !city->CityInfo || !state) return false;
    const auto& info = *city->CityInfo;
    const auto allianceNote = info.AllianceId ? AppModel::AllianceNotes()[*info.AllianceId] : nullptr;
    if (allianceNote && allianceNote->DeletionTime) return false;
    // The tournament can define the lowest level and age of the cities that take part. Otherwise, the limits in
    // `AllianceCityFlagSettings` apply.
    int32_t minLevel = AllianceCityFlagSettings::MinAllianceCityLevel;
    int32_t minDays = AllianceCityFlagSettings::MinAllianceCityDaysExists;
    if (const auto filter = GetTournament(*state)->AllianceFilter) {
        minLevel = filter->MinAllianceCityLevel.value_or(minLevel);
        minDays = filter->MinAllianceCityDaysExists.value_or(minDays);
    }
    // The server assigns a league to each city in the tournament. A city that already has a league still takes part if
    // enemies have downgraded it to a level that is too low.
    if (!info.GetLeagueByTournamentId(state->PrototypeId) && info.Level < minLevel) return false;
    return (AppModel::ServerTime().UtcNow() - info.TimeCreated).TotalDays() > minDays;
}

std::optional<DateTime> AllianceTacticsWrapper::GetCooloffExpiration(const City& city) const {
    const auto& alliance = Owner().Alliance();
    const auto tournamentId = GetActiveTournamentPrototypeId();
    const auto allianceId = alliance.UserAllianceId();
    const bool canTakePart = tournamentId && allianceId && alliance.City().HasAllianceCity();
    if (!canTakePart || !city || !city->CityInfo || !city->CityInfo->CooloffData) return std::nullopt;
    const bool isOwnCity = city->Id == alliance.City().Id();
    if (isOwnCity) return std::nullopt;
    // A city that holds the flag of the player's alliance isn't protected from this alliance.
    if (GetFlags(*city, *tournamentId).Any([&](const auto& flag) { return flag->OwnerAllianceId == *allianceId; }))
        return std::nullopt;
    const auto& cooloff = *city->CityInfo->CooloffData;
    const DateTime now = AppModel::ServerTime().UtcNow();
    // `AllianceIdToAttackAvailableTime` protects the city from some alliances only. Check if the player's alliance is
    // one of them.
    const auto& endByAlliance = cooloff.AllianceIdToAttackAvailableTime;
    const auto* endForAlliance = endByAlliance ? endByAlliance.Find(*allianceId) : nullptr;
    if (endForAlliance && *endForAlliance > now) return *endForAlliance;
    // `NextAttackAvailableTime` protects the city from all other alliances, except for those in
    // `AllianceIdToCooloffExceptions`.
    if (OrEmpty(cooloff.AllianceIdToCooloffExceptions).Contains(*allianceId)) return std::nullopt;
    const auto& endForAll = cooloff.NextAttackAvailableTime;
    return endForAll && *endForAll > now ? endForAll : std::nullopt;
}

int32_t AllianceTacticsWrapper::GetFlagPointsByLeagueIndex(int32_t leagueIndex) {
    const auto weights = GetFlagWeights();
    return weights.IsNullOrEmpty() ? 0 : weights[std::clamp(leagueIndex, 0, weights.Count() - 1)];
}

List<int32_t> AllianceTacticsWrapper::GetUniqueAllianceFlagWeights() { return GetFlagWeights().Distinct(); }

int32_t AllianceTacticsWrapper::GetFlagPointsWeightByCategoryId(int32_t categoryId) {
    const auto weights = GetUniqueAllianceFlagWeights();
    return categoryId >= 0 && categoryId < weights.Count() ? weights[categoryId] : 0;
}

int32_t AllianceTacticsWrapper::GetFlagCategoryByPoints(int32_t points) {
    return std::max(GetUniqueAllianceFlagWeights().IndexOf(points), 0);
}

static double AddOwnFlagBonus(double points, bool hasOwnFlag) {
    return RoundDown(hasOwnFlag ? points * (1 + Features()->AllianceCityFlag->OwnFlagKeepingBonusPercent / 100.0)
                                : points);
}

/// Returns the points of the player's alliance in this tournament. It gets points for each flag in its city, and a
/// bonus while its own flag is one of them.
double AllianceTacticsWrapper::GetOwnTournamentPoints(int32_t tournamentId) const {
    const auto& alliance = Owner().Alliance();
    const auto flags = alliance.City().TournamentFlags().Where(
        [&](const auto& flag) { return flag->TournamentId == tournamentId; });
    const bool hasOwnFlag =
        flags.Any([id = alliance.UserAllianceId()](const auto& flag) { return flag->OwnerAllianceId == id; });
    return AddOwnFlagBonus(flags.Sum(&AllianceCityFlag::Points), hasOwnFlag);
}

/// Returns the points of a city in the tournament. The city gets points for each flag in it, and a bonus while its own
/// flag is there. `leagueIndex` is the league of the city's alliance, which determines the points for the city's own
/// flag. If it is empty, the result can lack these points.
double AllianceTacticsWrapper::GetTournamentPoints(const City& city, std::optional<int32_t> leagueIndex) const {
    const auto tournamentId = GetActiveTournamentPrototypeId();
    if (!city || !city->CityInfo || !tournamentId) return 0;
    double points = GetFlags(*city, *tournamentId).Sum(&AllianceCityFlag::Points);
    // If the server's list lacks the city's own flag, add the points for this flag. They depend on the league, so they
    // can't be added if the league is unknown. In this case, always assume that the flag is in the city, and add only
    // the bonus.
    const bool isOwnFlagUnlisted = !leagueIndex || !city->CityInfo->IsFlagListComplete(city->Id, *tournamentId);
    if (leagueIndex && isOwnFlagUnlisted) points += GetFlagPointsByLeagueIndex(*leagueIndex);
    const bool hasOwnFlag = isOwnFlagUnlisted || city->CityInfo->GetAllianceCityFlag(city->Id, *tournamentId);
    return AddOwnFlagBonus(points, hasOwnFlag);
}

static Ref<const LocationNote> FindCityOfAlliance(int64_t allianceId) {
    const auto note = AppModel::AllianceNotes()[allianceId];
    const auto city = GetCityLocationId(note);
    return city ? AppModel::LocationNotes()[*city] : nullptr;
}

double AllianceTacticsWrapper::GetTournamentPoints(int64_t allianceId, std::optional<int32_t> leagueIndex) const {
    return GetTournamentPoints(FindCityOfAlliance(allianceId), leagueIndex);
}

int32_t AllianceTacticsWrapper::GetFlagsAmount(int64_t allianceId) const {
    const auto& alliance = Owner().Alliance();
    return alliance.UserAllianceId() == allianceId ? alliance.City().TournamentFlags().Count()
                                                   : GetLocationFlagsAmount(FindCityOfAlliance(allianceId));
}

int32_t AllianceTacticsWrapper::GetLocationFlagsAmount(const City& city) const {
    const auto tournamentId = GetActiveTournamentPrototypeId();
    return tournamentId ? GetLocationFlagsAmount(city, *tournamentId) : 0;
}

int32_t AllianceTacticsWrapper::GetLocationFlagsAmount(const City& city, int32_t tournamentId) {
    if (!city || !city->CityInfo || !city->CityInfo->TournamentFlags) return 0;
    const int32_t listedFlagCount = GetFlags(*city, tournamentId).Count();
    // If the server's list of flags isn't complete, it lacks the city's own flag, so add 1.
    return city->CityInfo->IsFlagListComplete(city->Id, tournamentId) ? listedFlagCount : listedFlagCount + 1;
}

/// The server doesn't list the city's own flag until the city has a league in the tournament, so this function adds it.
List<Ref<AllianceCityFlag>> AllianceTacticsWrapper::GetAvailableFlagsToSnatch(const City& city,
                                                                              std::optional<int32_t> leagueId) const {
    const auto tournamentId = GetActiveTournamentPrototypeId();
    if (!tournamentId || !city || !city->CityInfo || !city->CityInfo->AllianceId) return nullptr;
    auto flags = GetFlags(*city, *tournamentId);
    // The points of the city's own flag depend on the league. So this flag can be added only if `leagueId` is known.
    const bool isOwnFlagUnlisted = leagueId && city->CityInfo->LacksOwnFlag(tournamentId);
    if (isOwnFlagUnlisted) {
        const auto ownFlag = New<AllianceCityFlag>();
        ownFlag->OwnerAllianceId = *city->CityInfo->AllianceId;
        ownFlag->League = *leagueId;
        ownFlag->Points = GetFlagPointsByLeagueIndex(*leagueId - 1);
        ownFlag->TournamentId = *tournamentId;
        flags.Add(ownFlag);
    }
    // The alliance can take its own flag back from any city. It can't take other flags if their league is too low.
    // Lower leagues have higher numbers.
    const auto lowestLeague = GetMinLeagueToSnatchFlags();
    return flags.Where([&, ownAllianceId = Owner().Alliance().UserAllianceId()](const auto& flag) {
        return !lowestLeague || flag->OwnerAllianceId == ownAllianceId || flag->League <= *lowestLeague;
    });
}

/// An alliance can't take flags from alliances that are more than two leagues below it. Returns the lowest league from
/// which the player's alliance can take flags. League 1 is the highest, so for an alliance in league 1 the result is 3.
/// Returns an empty value if there is no such limit, or if the alliance doesn't take part in the tournament.
std::optional<int32_t> AllianceTacticsWrapper::GetMinLeagueToSnatchFlags() const {
    const auto state = GetTournamentQuestState();
    if (!state || !Owner().Alliance().City().HasAllianceCity()) return std::nullopt;
    const int32_t ownLeague = GetTournament(*state)->AllianceLeague;
    const bool hasLeague = ownLeague > 0;
    const int32_t lowestLeague = ownLeague + 2;
    const int32_t lastLeague = GetFlagWeights().Count();  // there is one weight for each league
    // Leagues below `lowestLeague` are forbidden. If there are none, the alliance can take flags from all leagues, so
    // there is no limit.
    return hasLeague && lowestLeague < lastLeague ? std::optional(lowestLeague) : std::nullopt;
}

}
