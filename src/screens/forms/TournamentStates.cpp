#include "screens/forms/TournamentStates.h"

#include "core/AppModel.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestState.h"
#include "screens/tournaments/TournamentHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

CvcTournamentState::CvcTournamentState(const UserReadGuard& user, const UserRef<QuestState>& round) : Round(round) {
    if (round.Get(user)->StateId == QuestStateId::Completed) TabToOpen = CvcTournamentTab::Rewards;
}

/// Opens the screen of a tournament. Tournaments with rounds have their own screen, and so do tournaments in which
/// alliances compete for the flags of their cities.
void OpenTournament(const UserRef<QuestState>& tournament) {
    if (tournament.IsNull()) return;
    const auto open = [](const ToOpen<FormType>& screen) { AppViewModel::Forms()->Open(screen); };
    const auto user = AppModel::ReadUser();
    const TournamentInfo info(user, tournament);
    if (!info) return;
    if (info.State->RoundData)
        open(New<CvcTournamentState>(user, tournament));
    else if (info.IsForFlags())
        open(New<FlagsTournamentState>(tournament));
    else
        open(New<TournamentFormState>(tournament));
}

}
