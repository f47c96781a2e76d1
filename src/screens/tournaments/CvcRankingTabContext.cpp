#include "screens/tournaments/CvcRankingTabContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/RatingWinners.h"
#include "model/quests/TournamentRoundData.h"
#include "screens/controls/ShowMessage.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(RoundItem, CvcRound, FIELD(AllianceContext), FIELD(IsAllianceDeleted), METHOD(OnClick))
VANTREL_TYPE(RankingItemContext, Context,
    FIELD(AllianceContext), FIELD(PlaceNumber), FIELD(Points), FIELD(TierState), FIELD(TrophiesValue), FIELD(Rounds),
    FIELD(IsWinCurrentRound), FIELD(DisableAlliance), METHOD(OnClick))
VANTREL_TYPE(CvcRankingTabContext, TournamentTabContext,
    FIELD(Own), FIELD(TierValue), FIELD(PositionValue), FIELD(ShowMyLeague), FIELD(DropDownMenu), FIELD(RankingItems),
    FIELD(ShowOverlay), FIELD(ShowEmptyString), FIELD(LastScrollPosition), METHOD(SwitchTable))

/// Opens the page of the alliance. If the alliance doesn't exist any more, shows a message instead.
static void OpenAlliance(const AllianceNoteContext& alliance, bool isDeleted) {
    if (isDeleted) return ShowMessage("forms-cvcTournament-deletedAlliance");
    alliance.Emblem->OnOpenAllianceInfo();
}

static bool IsDeleted(std::optional<int64_t> allianceId) {
    const auto note = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    return note && note->DeletionTime;
}

void RoundItem::Set(const UserReadGuard& user, const Data& data) {
    CvcRound::Set(data.Round);
    AllianceContext->Set(user, data.AllianceId.value_or(0));
    IsAllianceDeleted.Set(IsDeleted(data.AllianceId));
}

void RoundItem::OnClick() { OpenAlliance(*AllianceContext, IsAllianceDeleted); }

/// Shows one alliance in the ranking of a league, with the results of its rounds.
void RankingItemContext::Set(const UserReadGuard& user, const Data& data) {
    const auto& record = data.Record;
    const int64_t allianceId = data.Item.EntityId;
    AllianceContext->Set(user, allianceId);
    DisableAlliance.Set(IsDeleted(allianceId));
    PlaceNumber.Set(vantrel::ToString(data.Item.Place));
    Points.Set(FormatHelper::FormatNumber(static_cast<double>(std::max<int64_t>(data.Item.Points, 0))));
    TierState.Set(data.Tier);
    IsWinCurrentRound.Set(data.IsWinCurrentRound);
    const int32_t playedRounds = record && record->VictoryStatuses ? record->VictoryStatuses.Count() : 0;
    constexpr int32_t NoCurrentRound = 0;  // the list contains only rounds that have a result
    const auto rounds = CvcRound::GetAll(record, playedRounds, NoCurrentRound);
    const auto opponents = record ? OrEmpty(record->CompetitorsAllianceIds) : List<int64_t>::New();
    Rounds->Set(user, rounds.Select([&](const auto& round) {
        const bool hasOpponent = round.Number <= opponents.Count();
        return RoundItem::Data{round, hasOpponent ? std::optional(opponents[round.Number - 1]) : std::nullopt};
    }));
    // The alliance gets a trophy for each victory.
    TrophiesValue.Set(rounds.Count([](const auto& round) { return round.RoundState == CvcRound::State::Won; }));
}

void RankingItemContext::OnClick() { OpenAlliance(*AllianceContext, DisableAlliance); }

CvcRankingTabContext::CvcRankingTabContext() {
    DropDownMenu->OnItemSelected.Subscribe(_onLeagueChosen);
    LastScrollPosition.OnChange.Subscribe(_loadPage);
}

void CvcRankingTabContext::OnEnabled() {
    if (_items.Count() == 0) LoadPage();  // try again, because the first request has failed
}

/// Shows the place of the player's alliance. If `SetLeagues` has been called, also shows the ranking of the league.
/// Loads the ranking again if the alliance's place has changed or the round has ended, because the list is then out of
/// date.
void CvcRankingTabContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& standing = *tournament.Standing;
    _round = tournament.State;
    _ownId = standing.AllianceId;
    _ownPlace = standing.CvCSummaryInfo ? standing.CvCSummaryInfo->LeaguePosition : standing.AllianceRatingPosition + 1;
    PositionValue.Set(vantrel::ToString(_ownPlace));
    Own->Set(user, _ownId, _refresh);
    Own->VictoryPoints.Set(standing.VictoryPoints);
    const LoadedFor current{tournament.IsCompleted(), _ownPlace};
    const bool hasChanged = _loadedFor != current;
    _loadedFor = current;
    if (!_leagues) return;
    const bool areLeaguesShown = _shownLeagues == _leagues;
    _shownLeagues = _leagues;
    if (!areLeaguesShown) return ShowLeagues(standing.AllianceLeague);  // also loads the ranking
    if (!hasChanged) return;
    _leadersOfRound.Clear();
    Reload();
}

/// Fills the drop-down list with the leagues, selects the league of the player's alliance and loads its ranking.
/// Leagues are numbered from 1.
void CvcRankingTabContext::ShowLeagues(int32_t ownLeague) {
    auto names = List<String>::New();
    for (int32_t league = 1; league <= _leagues->LeagueToAlliancesNumber.Count(); ++league)
        names.Add(CvcLeagues::GetName(*_leagues, league));
    if (names.Count() == 0) return;
    _ownLeague = std::clamp(ownLeague, 1, names.Count());
    TierValue.SetFormat(
        "{0} ({1})", names[_ownLeague - 1],
        Localized("forms-cvcRanking-allianceCount", _leagues->LeagueToAlliancesNumber.GetValueOrDefault(_ownLeague)));
    DropDownMenu->Set(names, _ownLeague - 1);
    _leadersOfRound = HashSet<int64_t>::New();
    OnLeagueChosen();
}

void CvcRankingTabContext::SetLeagues(const Ref<const GetCvCLeaguesDistributionOutput>& leagues) {
    _leagues = leagues;
    MarkAsDirty();
}

void CvcRankingTabContext::OnLeagueChosen() {
    ShowMyLeague.Set(true);
    Reload();
}

void CvcRankingTabContext::SwitchTable() {
    ShowMyLeague.Set(!ShowMyLeague);
    DropDownMenu->SetIndex(_ownLeague - 1);
    Reload();
}

void CvcRankingTabContext::Reload() {
    _items.Clear();
    RankingItems->Clear();
    // `LastScrollPosition` is the row to which the player has scrolled. When it changes, the next page is loaded. Reset
    // it for the new list. Otherwise, scrolling to the same row as in the old list wouldn't be a change.
    LastScrollPosition.Set(0);
    LoadPage();
}

/// Loads the next page of alliances in the selected league. If the player has switched the list to their own alliance,
/// loads only this alliance.
void CvcRankingTabContext::LoadPage() {
    static constexpr int32_t PageSize = 50;
    if (!_leagues || !_round) return;
    const auto input = New<GetCvCSummaryInput>();
    input->AddCurrentRound = true;
    input->PrototypeId = _round->PrototypeId;
    input->League = DropDownMenu->Index() + 1;
    const bool showsWholeLeague = ShowMyLeague;  // false: the list shows only the player's alliance
    if (showsWholeLeague) {
        input->StartPosition = _items.Count();
        input->Count = PageSize;
    } else {
        input->AllianceId = _ownId;
        input->Count = 1;
    }
    _items.Load(this, New<GetCvCSummaryCmd>(input), [this, input](const Ref<GetCvCSummaryCmd>& cmd) {
        const auto output = cmd->Response()->Output();
        const bool hasItems = output && !output->Items.IsNullOrEmpty();
        ShowEmptyString.Set(!hasItems && _items.Count() == 0);
        if (!hasItems) return false;
        AddAlliances(*output, input->League);
        LoadLeadersOfRound(input);
        const bool mayHaveMore = output->Items.Count() == PageSize;
        return mayHaveMore;
    });
}

/// Adds the alliances of a loaded page to the list. The page doesn't contain their places. If the list shows the whole
/// league, it is sorted by place, so count the rows. If it shows only the player's alliance, use the known `_ownPlace`.
void CvcRankingTabContext::AddAlliances(const GetCvCSummaryOutput& page, int32_t league) {
    const bool showsWholeLeague = ShowMyLeague;
    for (const auto& item : page.Items) {
        if (!showsWholeLeague && item->EntityId != _ownId) continue;
        const int32_t place = showsWholeLeague ? _items.Count() + 1 : _ownPlace;
        const auto record =
            page.Records
                ? page.Records.FirstOrDefault([&](const auto& each) { return each->AllianceId == item->EntityId; })
                : nullptr;
        const Ref<const UserPrize> noPrize;
        _items.Add({{item->EntityId, item->Points, place, noPrize}, GetLeagueState(league, place), record});
    }
    ShowItems();
}

/// The page of the list contains only the results of finished rounds. So sends the same request again, but with a
/// prediction for the current round. Does nothing if the round is over.
void CvcRankingTabContext::LoadLeadersOfRound(const Ref<GetCvCSummaryInput>& pageRequest) {
    if (_round->StateId == QuestStateId::Completed || !_round->RoundData) return;
    const auto input = New<GetCvCSummaryInput>(*pageRequest);
    input->WithPrediction = true;  // `VictoryStatuses` then also contains the predicted result of the current round
    New<GetCvCSummaryCmd>(input)
        ->DisableErrorPopup()
        ->IfOk([self = Ref(this), roundIndex = _round->RoundData->CurrentRound - 1](const Ref<GetCvCSummaryCmd>& cmd) {
            const auto output = cmd->Response()->Output();
            // If the round has ended while the request was running, the prediction is no longer needed.
            if (!output || !output->Records || self->_loadedFor.IsRoundOver) return;
            for (const auto& record : output->Records) {
                const auto& results = record->VictoryStatuses;
                const bool hasPrediction = results && roundIndex >= 0 && roundIndex < results.Count();
                if (hasPrediction && CvcRound::GetState(results[roundIndex]) == CvcRound::State::Won)
                    self->_leadersOfRound.Add(record->AllianceId);
                else
                    self->_leadersOfRound.Remove(record->AllianceId);  // it may have been winning at the last request
            }
            self->ShowItems();
        })
        ->Execute();
}

void CvcRankingTabContext::ShowItems() {
    RankingItems->Set(AppModel::ReadUser(), _items.Items().Select([this](RankingItemContext::Data item) {
        item.IsWinCurrentRound = _leadersOfRound.Contains(item.Item.EntityId);
        return item;
    }));
}

/// Returns whether an alliance at this place will move to a higher league, stay, or move to a lower league. The first
/// places of a league move up, and the last ones move down.
RankingItemContext::LeagueState CvcRankingTabContext::GetLeagueState(int32_t league, int32_t place) const {
    const auto countOf = [&](const Dictionary<int32_t, int32_t>& counts) {
        return counts ? counts.GetValueOrDefault(league) : 0;
    };
    if (place <= countOf(_leagues->LeagueToAlliancesToUpgrade)) return RankingItemContext::LeagueState::UpLeague;
    const int32_t firstDown =
        countOf(_leagues->LeagueToAlliancesNumber) - countOf(_leagues->LeagueToAlliancesToDowngrade) + 1;
    return place < firstDown ? RankingItemContext::LeagueState::CurrentLeague
                             : RankingItemContext::LeagueState::DownLeague;
}

}
