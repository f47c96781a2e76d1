#pragma once

#include "screens/tournaments/TournamentHelper.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// A tab of a tournament's screen, which follows the tournament. Its kinds fill it in `Show`.
class TournamentTabContext : public RefreshableContext {
    VANTREL_OBJECT(TournamentTabContext)
public:
    void Set(const UserRef<QuestState>& tournament);

protected:
    UserRef<QuestState> _tournament;

    virtual void Show(const UserReadGuard& user, const TournamentInfo& tournament) {}
    /// Whether it is known what places in the ratings bring, or can't be told. If not, it is asked for, and the tab
    /// shown again.
    bool KnowsPrizes(const TournamentInfo& tournament);

    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool _hasAsked = false, _hasAnswer = false;
};

}
