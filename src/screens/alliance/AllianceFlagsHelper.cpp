#include "screens/alliance/AllianceFlagsHelper.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/config/AllianceTacticsBonuses.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/TournamentStatsType.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "screens/forms/TournamentStates.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

/// Returns the running tournament for flags. Ignores tournaments that have ended but still wait for the player to
/// collect the reward.
static Ref<QuestState> GetRunningTournament(const UserReadGuard& user) {
    return user.GlobalEvents().GetFirstTournament(TournamentStatsType::AllianceCityFlags, /*onlyRunning=*/true);
}

bool AllianceFlagsHelper::HasFlags(const UserReadGuard& user, const Ref<const LocationNote>& city) {
    const auto tournament = GetRunningTournament(user);
    return tournament && city && city->CityInfo && OrEmpty(city->CityInfo->TournamentFlags).Any([&](const auto& flag) {
        return flag->TournamentId == tournament->PrototypeId;
    });
}

bool AllianceFlagsHelper::IsInTournament(const UserReadGuard& user, const Ref<const LocationNote>& city) {
    const auto tournament = GetRunningTournament(user);
    return tournament && user.Alliance().Tactics().IsAllianceCityInTournament(city) &&
           city->CityInfo->IsFlagListComplete(city->Id, tournament->PrototypeId);
}

/// Returns a text that explains why an attack on the city can't capture a flag. Returns "" if the attack can capture
/// one, or if no tournament is running.
String AllianceFlagsHelper::GetAlert(const UserReadGuard& user, const Ref<const LocationNote>& city) {
    if (!city || !city->CityInfo || user.Alliance().City().Id() == city->Id) return "";
    const auto tournament = GetRunningTournament(user);
    if (!tournament || !Features()->AllianceCityFlag->Enabled) return "";
    const auto& tactics = user.Alliance().Tactics();
    if (!tactics.IsAllianceCityInTournament(city))
        return Localized("popups-globalMapAllianceCityMenuPopup-reconquestFlag");
    // After the player's alliance has captured flags here, it must wait before it can capture more.
    if (tactics.GetCooloffExpiration(city)) return Localized("popups-globalMapAllianceCityMenuPopup-protectionAction");
    // An empty list of flags usually means that other alliances have captured all flags of this city. But the list can
    // also be empty because the server hasn't added the city's own flag yet.
    const bool isListComplete = city->CityInfo->IsFlagListComplete(city->Id, tournament->PrototypeId);
    if (isListComplete && city->CityInfo->TournamentFlags.IsNullOrEmpty())
        return Localized("popups-globalMapAllianceCityMenuPopup-noFlag");
    // The player's alliance can't capture flags of alliances that are more than two leagues below it. A city without a
    // league still has its own flag, which can always be captured.
    const auto league = city->CityInfo->GetLeagueByTournamentId(tournament->PrototypeId);
    if (!league || !tactics.GetAvailableFlagsToSnatch(city, league).IsNullOrEmpty()) return "";
    return Localized("popups-globalMapAllianceCityMenuPopup-lowerFlags");
}

List<AllianceFlagsHelper::FlagsOfCategory> AllianceFlagsHelper::CountFlags(const UserReadGuard& user,
                                                                           const Ref<const LocationNote>& city,
                                                                           int32_t tournamentId, int32_t ownCategory) {
    auto result = List<FlagsOfCategory>::New();
    if (!city || !city->CityInfo) return result;
    const bool isOwn = user.Alliance().City().Id() == city->Id;
    auto counts = Dictionary<int32_t, int32_t>::New();
    for (const auto& flag : isOwn ? user.Alliance().City().TournamentFlags() : OrEmpty(city->CityInfo->TournamentFlags))
        if (flag->TournamentId == tournamentId)
            ++counts.GetOrAdd(AllianceTacticsWrapper::GetFlagCategoryByPoints(static_cast<int32_t>(flag->Points)));
    // The server adds the city's own flag to the list when the city gets a league in the tournament. Until then, count
    // this flag here. The list for the player's own city is always complete.
    const bool isListComplete = isOwn || city->CityInfo->IsFlagListComplete(city->Id, tournamentId);
    if (!isListComplete) ++counts.GetOrAdd(ownCategory);
    for (const auto& [category, count] : counts) result.Add({category, count});
    return result.OrderByDescending(&FlagsOfCategory::Category);
}

int32_t AllianceFlagsHelper::GetAdditionalBuff(const QuestCompletionTournament& standing) {
    const auto& bonuses = Features()->AllianceCityFlag->KeepingOwnFlagBonuses;
    const bool keptOwnFlag = standing.GetAllianceOverallTagType() == AllianceOverallTagType::KeptOwnFlag;
    return bonuses && keptOwnFlag ? bonuses->BuffsCount : 0;
}

namespace {

struct AttackCheck {
    /// The text that explains why an attack can't capture a flag, or "" if it can capture one.
    String Alert;
    /// True if the player's alliance has to wait before it can attack this city again.
    bool MustWait;
};

}

static AttackCheck CheckAttack(const Ref<const LocationNote>& city) {
    const auto user = AppModel::ReadUser();
    const auto alert = AllianceFlagsHelper::GetAlert(user, city);
    return {alert, alert != "" && user.Alliance().Tactics().GetCooloffExpiration(city)};
}

static void ShowRemainingWait(const Ref<const LocationNote>& city) {
    AppViewModel::Popups()->Open(New<CooloffAlertState>(city));
}

void AllianceFlagsHelper::ValidateIntelligence(int64_t cityId, const Action<>& scout) {
    const auto city = AppModel::LocationNotes()[cityId];
    if (CheckAttack(city).MustWait) return ShowRemainingWait(city);
    scout();
}

void AllianceFlagsHelper::ValidateAttack(int64_t cityId, Action<> attack) {
    const auto city = AppModel::LocationNotes()[cityId];
    const auto check = CheckAttack(city);
    if (check.MustWait) return ShowRemainingWait(city);
    if (check.Alert == "") return attack();
    Ask(Warning(check.Alert + " " + Localized("popups-alertPopup-questionAttack")), std::move(attack));
}

}
