/*
 * Turns tournament data into what the screens show about alliances, league names and round
 * results. The bar remembers which round it shows. When that changes, it first draws the rounds
 * without results, then requests the alliance's record and redraws them from the response. The
 * response doesn't notify the caller, so the caller must repeat `Set` until it returns true.
 */
#include "screens/tournaments/CvcRounds.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/TournamentRoundData.h"
#include "screens/contacts/MissingNotes.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(CvcAllianceContext, Context,
    FIELD(AllianceNote), FIELD(VictoryPoints), FIELD(Points), FIELD(ShowTrophies), FIELD(IsKnown), FIELD(IsDeleted),
    METHOD(OnClick))
VANTREL_TYPE(CvcRound, Context, FIELD(Number), FIELD(RoundState))
VANTREL_TYPE(CvcRoundsBarContext, Context, FIELD(Rounds))

bool CvcLeagues::IsHighest(const Distribution& leagues, int32_t league) {
    return league == leagues.LeagueToAlliancesNumber.Max([](const auto& item) { return item.Key; });
}

String CvcLeagues::GetName(const Distribution& leagues, int32_t league) {
    constexpr int32_t Highest = 6;  // the highest league always uses this name
    // If the distribution has the leagues 1 to 4, league 4 gets the key ending in 6 and league 3
    // the one ending in 3.
    return Localized(Format("forms-cvcRanking-sortOrder-{0}", IsHighest(leagues, league) ? Highest : league));
}

void CvcAllianceContext::Set(const UserReadGuard& user, std::optional<int64_t> allianceId, const Action<>& onLoaded) {
    const auto note = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    IsKnown.Set(note != nullptr);
    IsDeleted.Set(note && note->DeletionTime);
    AllianceNote->Set(user, note);
    // A null note has two causes: there is no alliance, or its data isn't loaded. Only the second
    // one needs a request.
    if (!note && allianceId) MissingNotes::AwaitAlliance(*allianceId, onLoaded);
}

void CvcRound::Set(const Data& data) {
    Number.Set(TournamentHelper::GetRoundNumber(data.Number));
    RoundState.Set(data.RoundState);
}

CvcRound::State CvcRound::GetState(CvCResult result) {
    switch (result) {
    case CvCResult::Unknown: return State::NotStarted;
    case CvCResult::Draw: return State::Draw;
    case CvCResult::Lost: return State::Defeated;
    // Every value not listed above counts as a victory, so a new kind of result needs its own
    // case.
    default: return State::Won;
    }
}

List<CvcRound::Data> CvcRound::GetAll(const Ref<const CvCTournamentTableRecord>& record, int32_t count,
                                      int32_t current) {
    auto rounds = List<Data>::New();
    for (int32_t number = 1; number <= count; ++number) {
        // Rounds count from 1, but the list starts at 0. With `count` 5, `current` 3 and the
        // results Lost and Draw, the states are Defeated, Draw, Current, NotStarted, NotStarted.
        const bool hasResult = record && record->VictoryStatuses && number <= record->VictoryStatuses.Count();
        auto state = hasResult ? GetState(record->VictoryStatuses[number - 1]) : State::NotStarted;
        // This comes last so that the running round is marked as such even if the record already
        // has a result for it.
        if (number == current) state = State::Current;
        rounds.Add({number, state});
    }
    return rounds;
}

String CvcRound::GetText(const TournamentRoundData& round, const char* key) {
    return Localized(key, TournamentHelper::GetRoundNumber(round.CurrentRound),
                     TournamentHelper::GetRoundNumber(round.NumberOfRounds));
}

/// When a round begins or ends, requests the results again.
bool CvcRoundsBarContext::Set(const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    // Without rounds there is nothing to load, so true keeps the caller from refreshing again and
    // again.
    if (!state->RoundData) return true;
    const std::tuple shownRound(state->PrototypeId, state->RoundData->CurrentRound, state->StateId);
    if (_shown != shownRound) {
        _shown = shownRound;
        _count = state->RoundData->NumberOfRounds;
        // 0 matches no round, so after completion the last round shows its result.
        _current = tournament.IsCompleted() ? 0 : state->RoundData->CurrentRound;
        _isKnown = false;
        Fill(nullptr);
    }
    if (!_isKnown && _resultsRequest->CanSend())
        _resultsRequest->Send(New<GetCvCTournamentTableRecordCmd>(state->PrototypeId, standing->AllianceId)
                        ->IfOk([self = Ref(this), shownRound](const Ref<GetCvCTournamentTableRecordCmd>& cmd) {
                            // The bar has moved on to another round while the request was running.
                            // `_isKnown` stays as it is, so an outdated response can't end the
                            // loading.
                            if (self->_shown != shownRound) return;
                            // Set even if the response has no output: the bar then stays without
                            // results and no further request is sent for this round.
                            self->_isKnown = true;
                            if (const auto output = cmd->Response()->Output()) self->Fill(output->Record);
                        }));
    return _isKnown;
}

void CvcRoundsBarContext::Fill(const Ref<const CvCTournamentTableRecord>& record) {
    Rounds->Set(CvcRound::GetAll(record, _count, _current));
}
}
