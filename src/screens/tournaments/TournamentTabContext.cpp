/*
 * Keeps a tournament tab up to date and loads the rewards for ranks on demand. `Set` stores the
 * tournament and triggers `Subscribe` and `Refresh`, which passes valid tournament data to the
 * derived class's `Show`. If `Show` reports missing data, `RefreshOnNormalized` repeats the
 * refresh until nothing is missing.
 */
#include "screens/tournaments/TournamentTabContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentRatingCommands.h"

namespace vantrel {

VANTREL_TYPE(TournamentTabContext, RefreshableContext)

void TournamentTabContext::Set(const UserRef<QuestState>& tournament) {
    _tournament = tournament;
    // `Subscribe` binds to one particular tournament, so marking the tab as dirty wouldn't be
    // enough here.
    MarkAsDirtyAndResubscribe();
}

void TournamentTabContext::Subscribe(const UserReadGuard& user) {
    // The flag belongs to the previous tournament, so it must not survive a change.
    _hasPrizes = false;
    if (_tournament.IsNull()) return;
    Subscriber.Enable(user.Quests().QuestStateChanged, _tournament.Get(user));
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.EnableOnNormalized(user);
}

void TournamentTabContext::Refresh(const UserReadGuard& user) {
    // Reset this before `Show`, which may set it again through `RefreshUntilLoaded`. Otherwise the
    // repeated refreshes would never end.
    _isIncomplete = false;
    if (const TournamentInfo tournament(user, _tournament); tournament) Show(user, tournament);
}

void TournamentTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (_isIncomplete) Refresh(user);
}

/// If the request has failed, returns true, so that the tab can show everything else until the next attempt.
bool TournamentTabContext::TryLoadPrizes(const TournamentInfo& tournament) {
    const int32_t id = tournament.State->PrototypeId;
    if (_hasPrizes || AppModel::Ratings().GetTournamentPrizes(id)) return true;
    RefreshUntilLoaded();
    if (_prizesRequest->CanSend())
        _prizesRequest->Send(
            New<GetTournamentRatingBonusesCmd>(id)->IfOk([self = Ref(this)] { self->_hasPrizes = true; }),
            {this, &TournamentTabContext::MarkAsDirty});
    const bool hasFailed = !_prizesRequest->IsRunning();
    return hasFailed;
}

}
