#pragma once

#include "net/QuietRequest.h"
#include "screens/tournaments/TournamentHelper.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Base class for the tabs of a tournament's screen. It refreshes when the tournament changes. Derived classes override
/// `Show`.
class TournamentTabContext : public RefreshableContext {
    VANTREL_OBJECT(TournamentTabContext)
public:
    void Set(const UserRef<QuestState>& tournament);

protected:
    UserRef<QuestState> _tournament;

    virtual void Show(const UserReadGuard& user, const TournamentInfo& tournament) {}
    /// Returns true if the rewards for ranks are loaded or aren't available now. Otherwise requests them and refreshes
    /// the tab afterwards.
    bool TryLoadPrizes(const TournamentInfo& tournament);
    /// Call this in `Show` if some data isn't loaded yet. `Show` is then called every second, so that failed requests
    /// are repeated.
    void RefreshUntilLoaded() noexcept { _isIncomplete = true; }

    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    bool _isIncomplete = false;
    bool _hasPrizes = false;  // also true if there are none
    const Ref<QuietRequest> _prizesRequest = New<QuietRequest>();
};

}
