#pragma once

#include "net/QuietRequest.h"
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
    /// Whether it is known what places in the ratings bring, or can't be told now. If not, it is asked for, and the tab
    /// shown again.
    bool KnowsPrizes(const TournamentInfo& tournament);
    /// For `Show`, when something isn't there yet: it is called anew each second, to ask for it again after a failure.
    void Await() noexcept { _isIncomplete = true; }

    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    bool _isIncomplete = false;
    bool _hasPrizes = false;  // or there are none
    const Ref<QuietRequest> _prizes = New<QuietRequest>();
};

}
