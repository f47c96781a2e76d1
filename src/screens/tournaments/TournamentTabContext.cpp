#include "screens/tournaments/TournamentTabContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentRatingCommands.h"

namespace vantrel {

VANTREL_TYPE(TournamentTabContext, RefreshableContext, nullptr)

void TournamentTabContext::Set(const UserRef<QuestState>& tournament) {
    _tournament = tournament;
    MarkAsDirtyAndResubscribe();
}

void TournamentTabContext::Subscribe(const UserReadGuard& user) {
    _hasAsked = _hasAnswer = false;
    if (!_tournament.IsNull()) Subscriber.Enable(user.Quests().QuestStateChanged, _tournament.Get(user));
}

void TournamentTabContext::Refresh(const UserReadGuard& user) {
    if (const TournamentInfo tournament(user, _tournament); tournament) Show(user, tournament);
}

bool TournamentTabContext::KnowsPrizes(const TournamentInfo& tournament) {
    const int32_t id = tournament.State->PrototypeId;
    if (_hasAnswer || AppModel::Ratings().GetTournamentPrizes(id)) return true;
    if (!std::exchange(_hasAsked, true))
        New<GetTournamentRatingBonusesCmd>(id)
            ->IfOver([self = Ref(this)] {
                self->_hasAnswer = true;
                self->MarkAsDirty();
            })
            ->Execute();
    return false;
}

}
