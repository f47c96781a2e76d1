#include "screens/tournaments/TournamentFlagsTabContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsCommands.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/map/LocationNote.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingWinners.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/alliance/AllianceFlagsHelper.h"
#include "screens/controls/ShowMessage.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(FlagPointsWeightItemContext, Context, FIELD(Name), FIELD(Value))
VANTREL_TYPE(AllianceFlagsItemContext, Context,
    FIELD(AllianceCityInfo), FIELD(EarnedPointsValue), FIELD(FlagPointsWeight), FIELD(CapturedFlagsList),
    FIELD(CooloffTime), FIELD(CanReturn), METHOD(OnReturnFlagClick))
VANTREL_TYPE(TournamentFlagsTabContext, TournamentTabContext,
    FIELD(TabIndex), FIELD(Alliances), FIELD(CapturedFlags), FIELD(OwnFlag), FIELD(AlliancesLeagueDropDown),
    FIELD(AlliancesOrderDropDown), FIELD(TestSearch), FIELD(IsLoading), FIELD(LastScrollPosition), FIELD(HasNoCaptured))

void FlagPointsWeightItemContext::Set(const Params& params) {
    Name.SetLocalizedValue("forms-flagsTournament-flagOfKind", params.FlagWeightCategoryId + 1);
    Value.Set(vantrel::ToString(params.Value));
}

/// Returns the points that an alliance has for the flags in its city. The points for its own flag depend on its league.
/// `league` starts at 0. If it is null, the result is 0, except for the player's own alliance.
static double GetPoints(const UserReadGuard& user, int64_t allianceId, int32_t tournamentId,
                        std::optional<int32_t> league) {
    const auto& alliance = user.Alliance();
    if (allianceId == alliance.UserAllianceId()) return alliance.Tactics().GetOwnTournamentPoints(tournamentId);
    const auto city = AllianceCityHelper::Find(AppModel::AllianceNotes()[allianceId]);
    return league ? alliance.Tactics().GetTournamentPoints(city, league) : 0;
}

/// Returns the kind of an alliance's flag. Flags are of the same kind if they bring the same number of points, and this
/// number depends on the league of the alliance. So this function needs either the league or the points. If both are
/// null, returns 0, which is the first kind. `leagueIndex` starts at 0.
static int32_t GetKindOfFlag(std::optional<int32_t> leagueIndex, const std::optional<int32_t>& flagPoints) {
    using Tactics = AllianceTacticsWrapper;
    if (leagueIndex) return Tactics::GetFlagCategoryByLeagueIndex(*leagueIndex);
    return flagPoints ? Tactics::GetFlagCategoryByPoints(*flagPoints) : 0;
}

/// Shows an alliance with its points in the tournament, the points that its own flag brings, and the flags in its city.
void AllianceFlagsItemContext::Set(const UserReadGuard& user, const Params& params) {
    using Tactics = AllianceTacticsWrapper;
    _params = params;
    const auto& tactics = user.Alliance().Tactics();
    const auto city = AllianceCityHelper::Find(AppModel::AllianceNotes()[params.AllianceId]);
    AllianceCityInfo->Set(user, params.AllianceId);
    auto league = params.League;
    if (!league && city && city->CityInfo) league = city->CityInfo->GetLeagueByTournamentId(params.TournamentId);
    std::optional<int32_t> leagueIndex;
    if (league) leagueIndex = *league - 1;  // leagues start at 1
    const int32_t kindOfFlag = GetKindOfFlag(leagueIndex, params.FlagPoints);
    FlagPointsWeight.Set(
        vantrel::ToString(params.FlagPoints.value_or(Tactics::GetFlagPointsWeightByCategoryId(kindOfFlag))));
    EarnedPointsValue.Set(
        FormatHelper::FormatNumber(GetPoints(user, params.AllianceId, params.TournamentId, leagueIndex)));
    CapturedFlagsList->Set(
        AllianceFlagsHelper::CountFlags(user, city, params.TournamentId, kindOfFlag).Select([](const auto& flags) {
            return FlagPointsWeightItemContext::Params{flags.Category, flags.Count};
        }));
    // The city can be protected from attacks by the player's alliance for some time.
    CooloffTime->Set(city ? tactics.GetCooloffExpiration(city) : std::nullopt);
    CanReturn.Set(params.CanReturn);
}

/// Returns a captured flag to the city of its alliance, after a confirmation.
void AllianceFlagsItemContext::OnReturnFlagClick() {
    const auto& note = AllianceCityInfo->AllianceNote->Note();
    const auto ownCityId = AppModel::ReadUser().Alliance().City().Id();
    if (!ownCityId || !note || !note->AllianceCityId) return;
    Ask(Warning(Localized("forms-flagsTournament-flagsTab-returnFlag-alertMessage")),
        New<ReturnAllianceFlagToOwnerCmd>(_params.TournamentId, *note->AllianceCityId, *ownCityId),
        [onReturned = _params.OnReturned] {
            ShowMessage("forms-flagsTournament-flagsTab-returnFlag-infoMessage");
            onReturned.SafeInvoke();
        });
}

TournamentFlagsTabContext::TournamentFlagsTabContext() {
    LastScrollPosition.OnChange.Subscribe(_loadPage);
    AlliancesLeagueDropDown->OnItemSelected.Subscribe(_reload);
    AlliancesOrderDropDown->OnItemSelected.Subscribe(_onOrder);
    TestSearch->OnSearch.Subscribe(_onSearch);
}

void TournamentFlagsTabContext::Initialize(const UserReadGuard&) {
    AlliancesLeagueDropDown->SetLocalized({"forms-tournament-allianceFlags-filter-allianceLeague-ownLeague",
                                           "forms-tournament-allianceFlags-filter-allianceLeague-allLeagues"});
    AlliancesOrderDropDown->SetLocalized({"forms-tournament-allianceFlags-filter-alliancesOrder-orderByPoints",
                                          "forms-tournament-allianceFlags-filter-alliancesOrder-orderByFlagsAmount"});
}

void TournamentFlagsTabContext::Subscribe(const UserReadGuard& user) {
    TournamentTabContext::Subscribe(user);
    Subscriber.Enable(user.Alliance().City().OnChanged);
    _requestedNotes.Clear();
    Reload();
}

void TournamentFlagsTabContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    _tournamentId = tournament.State->PrototypeId;
    _ownLeague = std::clamp(tournament.Standing->AllianceLeague, 1, RatingManager::LeaguesCount);
    ShowOwn(user, *tournament.State);
    ShowOthers(user);
    if (_alliances.Count() < PageSize) LoadPage();
}

/// Lists all alliances, ordered by their points or by their number of flags. If the player has searched for a name, the
/// server sends the alliances without their points. Then this function calculates the points.
void TournamentFlagsTabContext::ShowOthers(const UserReadGuard& user) {
    constexpr int32_t OrderByFlags = 1;
    const bool byFlags = AlliancesOrderDropDown->Index() == OrderByFlags;
    const auto& tactics = user.Alliance().Tactics();
    Alliances->Set(user, _alliances.Items().OrderByDescending([&](const auto& row) {
        if (byFlags) return static_cast<double>(tactics.GetFlagsAmount(row.AllianceId));
        if (row.RatingPoints) return static_cast<double>(*row.RatingPoints);
        const int32_t league = *row.League - 1;  // starts at 0 here
        return GetPoints(user, row.AllianceId, row.TournamentId, league);
    }));
}

/// Loads the list of alliances again from its beginning.
void TournamentFlagsTabContext::Reload() {
    _alliances.Clear();
    _league = 0;
    _lastAllianceId.reset();
    Alliances->Clear();
    // A change of `LastScrollPosition` loads the next page. Reset it, so that it also changes if the player scrolls to
    // the same row as before.
    LastScrollPosition.Set(0);
    LoadPage();
}

/// Shows the flags that the player's alliance has captured, and the alliance that holds its own flag.
void TournamentFlagsTabContext::ShowOwn(const UserReadGuard& user, const QuestState& tournament) {
    const int32_t tournamentId = tournament.PrototypeId;
    const auto& alliance = user.Alliance();
    const auto ownId = alliance.UserAllianceId();
    auto captured = Rows::New();
    for (const auto& flag :
         alliance.City().TournamentFlags().OrderByDescending([](const auto& each) { return each->Points; }))
        if (flag->TournamentId == tournamentId && flag->OwnerAllianceId != ownId)
            captured.Add({.AllianceId = flag->OwnerAllianceId,
                          .FlagPoints = static_cast<int32_t>(flag->Points),
                          .TournamentId = tournamentId,
                          // The player can return a captured flag only while the tournament is running, because
                          // returning it changes the ranking.
                          .CanReturn = tournament.StateId != QuestStateId::Completed,
                          .OnReturned = _reload});
    // The alliance's own flag only has a location if another alliance has taken it.
    const auto place = alliance.City().TournamentFlagsLocations().FirstOrDefault(
        [&](const auto& each) { return each->TournamentId == tournamentId; });
    const auto holder = place ? place->CurrentLocationAllianceId : ownId.value_or(0);  // the alliance that has the flag
    auto ids = captured.Select([](const auto& row) { return row.AllianceId; });
    ids.Add(holder);
    LoadNotesOnce(ids);
    CapturedFlags->Set(user, captured);
    HasNoCaptured.Set(ownId && captured.Count() == 0);
    // The row also shows how many points the flag brings. This depends on the league of the flag's owner, not on the
    // league of its holder.
    OwnFlag->Set(
        user, ownId ? Rows{{.AllianceId = holder, .League = _ownLeague, .TournamentId = tournamentId}} : Rows::New());
}

/// Loads the next page of alliances. Each page belongs to one league. If the player wants to see all leagues, the first
/// page of the next league follows the last page of a league. If the player has searched for a name, loads the matching
/// alliances instead.
void TournamentFlagsTabContext::LoadPage() {
    if (_tournamentId == 0) return;
    if (_searchedName != "") return Find();
    const bool isFirstPage = _league == 0;
    if (isFirstPage) _league = ShowsOwnLeagueOnly() ? _ownLeague : 1;
    // Adds the loaded alliances to the list, and selects the next page: either the alliances after `_lastAllianceId`,
    // or the beginning of the next league. Returns false if there is no next page.
    const auto addPage = [this](const Ref<GetNextPageAlliancesInTournamentRatingCmd>& cmd) {
        const auto output = cmd->Response()->Output();
        const auto page = output && output->TopItems ? output->TopItems : List<Ref<const RatingItem>>::New();
        for (const auto& item : page) {
            const auto note = AppModel::AllianceNotes()[item->EntityId];
            if (note && !note->DeletionTime)
                _alliances.Add({.AllianceId = item->EntityId,
                                .League = _league,
                                .TournamentId = _tournamentId,
                                .RatingPoints = item->Points});
        }
        LoadNotes(page.Select([](const auto& item) { return item->EntityId; }));
        _lastAllianceId =
            page.Count() == PageSize ? std::optional(static_cast<int32_t>(page.Last()->EntityId)) : std::nullopt;
        if (_lastAllianceId) return true;  // this league has more pages
        if (ShowsOwnLeagueOnly()) return false;
        const bool wasLastLeague = _league == RatingManager::LeaguesCount;
        ++_league;
        return !wasLastLeague;
    };
    _alliances.Load(this,
                    New<GetNextPageAlliancesInTournamentRatingCmd>(_tournamentId, _lastAllianceId, _league, PageSize,
                                                                   AllianceRatingDirection::Next),
                    addPage);
}

void TournamentFlagsTabContext::OnSearchByName(const String& name) {
    _searchedName = name;
    Reload();
}

/// Searches for alliances by name. If the search finds none, shows a message and the whole list again.
void TournamentFlagsTabContext::Find() {
    const auto league = ShowsOwnLeagueOnly() ? std::optional(_ownLeague) : std::nullopt;
    _alliances.Load(this, New<FindAllianceInTournamentByNameCmd>(_searchedName, _tournamentId, league),
                    [this](const Ref<FindAllianceInTournamentByNameCmd>& cmd) {
        const auto output = cmd->Response()->Output();
        if (!output || output->AllianceIdToLeague.IsNullOrEmpty()) {
            ShowMessage("popups-requestReturnNothingPopup-requestIsEmpty");
            _searchedName = "";
            TestSearch->SearchText.Set("");
            Reload();
            constexpr bool MayHaveMore = true;  // because `Reload` has just started to load the whole list
            return MayHaveMore;
        }
        for (const auto& [id, league] : output->AllianceIdToLeague)
            _alliances.Add({.AllianceId = id, .League = league, .TournamentId = _tournamentId});
        LoadNotes(output->AllianceIdToLeague.Keys().ToList());
        return false;  // the result has only one page
    });
}

void TournamentFlagsTabContext::LoadNotesOnce(const List<int64_t>& allianceIds) {
    auto newIds = List<int64_t>::New();
    for (const int64_t id : allianceIds) {
        const bool isNew = _requestedNotes.Add(id);
        if (isNew) newIds.Add(id);
    }
    if (newIds.Count() > 0) LoadNotes(newIds);
}

void TournamentFlagsTabContext::LoadNotes(const List<int64_t>& allianceIds) {
    AllianceCityHelper::FetchNotes(allianceIds, [self = Ref(this)] { self->MarkAsDirty(); });
}

}
