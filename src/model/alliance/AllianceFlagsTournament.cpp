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

/// Returns null if the quest isn't a tournament.
static Ref<QuestCompletionTournament> GetTournament(const QuestState& state) {
    const auto completion =
        OrEmpty(state.Completions).FirstOrDefault([](const auto& each) { return !!each->Tournament; });
    return completion ? completion->Tournament : nullptr;
}

/// Returns the player's progress in the tournament in which alliances take flags from each other's cities. Returns null
/// if there is no such tournament.
Ref<QuestState> AllianceTacticsWrapperReadOnly::GetTournamentQuestState() const {
    return Owner().GlobalEvents().Tournaments().LastOrDefault([&](const auto& state) {
        const auto quest = GetTournament(*state) ? Owner().Quests().GetQuestById(state->QuestId) : nullptr;
        return quest && OrEmpty(quest->StatisticsWeights).Any([](const auto& item) {
            return item->StatsType == TournamentStatsType::AllianceCityFlags;
        });
    });
}

std::optional<int32_t> AllianceTacticsWrapperReadOnly::GetActiveTournamentPrototypeId() const {
    const auto state = GetTournamentQuestState();
    return state ? std::optional(state->PrototypeId) : std::nullopt;
}

/// Returns true if the city takes part in the tournament in which alliances take flags from each other's cities. Cities
/// that are too small or too new don't take part.
bool AllianceTacticsWrapperReadOnly::IsAllianceCityInTournament(const City& city) const {
    const auto state = GetTournamentQuestState();
    if (!city || !city->CityInfo || !state) return false;
    const auto& info = *city->CityInfo;
    const auto allianceNote = info.AllianceId ? AppModel::AllianceNotes()[*info.AllianceId] : nullptr;
    if (allianceNote && allianceNote->DeletionTime) return false;
    const auto filter = GetTournament(*state)->AllianceFilter;
    const int32_t minLevel =
        (filter ? filter->MinAllianceCityLevel : std::nullopt).value_or(AllianceCityFlagSettings::MinAllianceCityLevel);
    const int32_t minDays = (filter ? filter->MinAllianceCityDaysExists : std::nullopt)
                                .value_or(AllianceCityFlagSettings::MinAllianceCityDaysExists);
    // A city that already has a league takes part even if its level is too low now.
    if (!info.GetLeagueByTournamentId(state->PrototypeId) && info.Level < minLevel) return false;
    return (AppModel::ServerTime().UtcNow() - info.TimeCreated).TotalDays() > minDays;
}

/// Returns when the player's alliance can attack this city again. A city can be closed to attacks for a while, either
/// for all alliances or for a certain one. Returns an empty value if an attack is possible now.
std::optional<DateTime> AllianceTacticsWrapperReadOnly::GetCooloffExpiration(const City& city) const {
    const auto& alliance = Owner().Alliance();
    const auto tournamentId = GetActiveTournamentPrototypeId();
    const auto allianceId = alliance.UserAllianceId();
    if (!tournamentId || !allianceId || !alliance.City().HasAllianceCity() || !city || !city->CityInfo ||
        !city->CityInfo->CooloffData || city->Id == alliance.City().Id())
        return std::nullopt;
    // The alliance can always take its own flag back.
    if (GetFlags(*city, *tournamentId).Any([&](const auto& flag) { return flag->OwnerAllianceId == *allianceId; }))
        return std::nullopt;
    const auto& cooloff = *city->CityInfo->CooloffData;
    const DateTime now = AppModel::ServerTime().UtcNow();
    const auto& timeByAlliance = cooloff.AllianeIdToAttackAvaliableTime;
    const auto* ownTime = timeByAlliance ? timeByAlliance.Find(*allianceId) : nullptr;
    // Some alliances can attack the city although it is closed to the others.
    if (ownTime && *ownTime > now) return *ownTime;
    if (OrEmpty(cooloff.AllianceIdToCooloffExceptions).Contains(*allianceId)) return std::nullopt;
    const auto& generalTime = cooloff.NextAttackAvaliableTime;
    return generalTime && *generalTime > now ? generalTime : std::nullopt;
}

int32_t AllianceTacticsWrapperReadOnly::GetFlagPointsWeightByLeagueId(int32_t leagueId) {
    const auto weights = GetFlagWeights();
    return weights.IsNullOrEmpty() ? 0 : weights[std::clamp(leagueId, 0, weights.Count() - 1)];
}

int32_t AllianceTacticsWrapperReadOnly::GetFlagWeightByLeagueId(int32_t leagueId) {
    return GetFlagPointsWeightByLeagueId(leagueId - 1);
}

List<int32_t> AllianceTacticsWrapperReadOnly::GetUniqueAllianceFlagWeights() { return GetFlagWeights().Distinct(); }

int32_t AllianceTacticsWrapperReadOnly::GetFlagPointsWeightByCategoryId(int32_t categoryId) {
    const auto weights = GetUniqueAllianceFlagWeights();
    return categoryId >= 0 && categoryId < weights.Count() ? weights[categoryId] : 0;
}

int32_t AllianceTacticsWrapperReadOnly::GetFlagCategoryByPoints(int32_t points) {
    return std::max(GetUniqueAllianceFlagWeights().IndexOf(points), 0);
}

static double AddOwnFlagBonus(double points, bool hasOwnFlag) {
    return RoundDown(hasOwnFlag ? points * (1 + Features()->AllianceCityFlag->OwnFlagKeepingBonusPercent / 100.0)
                                : points);
}

/// Returns the points of the player's alliance in this tournament.
double AllianceTacticsWrapperReadOnly::GetOwnTournamentPoints(int32_t tournamentId) const {
    const auto& alliance = Owner().Alliance();
    const auto flags = alliance.City().TournamentFlags().Where(
        [&](const auto& flag) { return flag->TournamentId == tournamentId; });
    const bool hasOwnFlag =
        flags.Any([id = alliance.UserAllianceId()](const auto& flag) { return flag->OwnerAllianceId == id; });
    return AddOwnFlagBonus(flags.Sum(&AllianceCityFlag::Points), hasOwnFlag);
}

/// Returns the points of a city in the tournament. It gets points for each flag in it, and a bonus if its alliance
/// still has its own flag.
double AllianceTacticsWrapperReadOnly::GetTournamentPoints(const City& city, std::optional<int32_t> leagueId) const {
    const auto tournamentId = GetActiveTournamentPrototypeId();
    if (!city || !city->CityInfo || !tournamentId) return 0;
    // If the city's own flag isn't listed, it is in the city. Its points depend on the league.
    const bool isOwnFlagListed = leagueId && city->CityInfo->ShouldHaveDummyFlag(city->Id, *tournamentId);
    double points = GetFlags(*city, *tournamentId).Sum(&AllianceCityFlag::Points);
    if (leagueId && !isOwnFlagListed) points += GetFlagPointsWeightByLeagueId(*leagueId);
    return AddOwnFlagBonus(points, !isOwnFlagListed || city->CityInfo->GetAllianceCityFlag(city->Id, *tournamentId));
}

static Ref<const LocationNote> FindCityOfAlliance(int64_t allianceId) {
    const auto note = AppModel::AllianceNotes()[allianceId];
    const auto city = GetCityLocationId(note);
    return city ? AppModel::LocationNotes()[*city] : nullptr;
}

double AllianceTacticsWrapperReadOnly::GetTournamentPoints(int64_t allianceId, std::optional<int32_t> leagueId) const {
    return GetTournamentPoints(FindCityOfAlliance(allianceId), leagueId);
}

int32_t AllianceTacticsWrapperReadOnly::GetFlagsAmount(int64_t allianceId) const {
    const auto& alliance = Owner().Alliance();
    return alliance.UserAllianceId() == allianceId ? alliance.City().TournamentFlags().Count()
                                                   : GetLocationFlagsAmount(FindCityOfAlliance(allianceId));
}

int32_t AllianceTacticsWrapperReadOnly::GetLocationFlagsAmount(const City& city) const {
    const auto tournamentId = GetActiveTournamentPrototypeId();
    return tournamentId ? GetLocationFlagsAmount(city, *tournamentId) : 0;
}

int32_t AllianceTacticsWrapperReadOnly::GetLocationFlagsAmount(const City& city, int32_t tournamentId) {
    if (!city || !city->CityInfo || !city->CityInfo->TournamentFlags) return 0;
    return GetFlags(*city, tournamentId).Count() + !city->CityInfo->ShouldHaveDummyFlag(city->Id, tournamentId);
}

/// Returns the flags that the player's alliance can take from this city. The server doesn't list the own flag of a city
/// that has no league in this tournament yet. The flag is added here, because it can be taken too.
List<Ref<AllianceCityFlag>> AllianceTacticsWrapperReadOnly::GetAvailableFlagsToSnatch(
    const City& city, std::optional<int32_t> leagueId) const {
    const auto tournamentId = GetActiveTournamentPrototypeId();
    if (!tournamentId || !city || !city->CityInfo || !city->CityInfo->AllianceId) return nullptr;
    auto flags = GetFlags(*city, *tournamentId);
    if (leagueId && city->CityInfo->HasDummyFlag(tournamentId)) {
        const auto ownFlag = New<AllianceCityFlag>();
        ownFlag->OwnerAllianceId = *city->CityInfo->AllianceId;
        ownFlag->League = *leagueId;
        ownFlag->Points = GetFlagWeightByLeagueId(*leagueId);
        ownFlag->TournamentId = *tournamentId;
        flags.Add(ownFlag);
    }
    const auto lowestLeague = GetMinLeagueToSnatchFlags();
    return flags.Where([&, ownAllianceId = Owner().Alliance().UserAllianceId()](const auto& flag) {
        return !lowestLeague || flag->OwnerAllianceId == ownAllianceId || flag->League <= *lowestLeague;
    });
}

/// Returns the lowest league whose flags the alliance can take, or null if there is no limit.
std::optional<int32_t> AllianceTacticsWrapperReadOnly::GetMinLeagueToSnatchFlags() const {
    const auto state = GetTournamentQuestState();
    if (!state || !Owner().Alliance().City().HasAllianceCity()) return std::nullopt;
    // The alliance can take flags down to two leagues below its own. Lower leagues have higher numbers.
    constexpr int32_t LeaguesBelow = 2;
    const int32_t lowestLeague = GetTournament(*state)->AllianceLeague + LeaguesBelow;
    const bool isLimited = lowestLeague > LeaguesBelow && lowestLeague < GetFlagWeights().Count();
    return isLimited ? std::optional(lowestLeague) : std::nullopt;
}

}
