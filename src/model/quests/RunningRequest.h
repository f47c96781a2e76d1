#pragma once

#include <atomic>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

/// Lets one request of a kind be on its way at a time:
///
///     if (_refresh->TryStart()) New<RefreshCmd>()->IfOver({_refresh.Get(), &RunningRequest::End})->Execute();
class RunningRequest : public Object {
public:
    /// False while there is one.
    bool TryStart() noexcept { return !_isRunning.exchange(true); }
    bool IsRunning() const noexcept { return _isRunning; }
    void End() noexcept { _isRunning = false; }

    // For actions that the game makes by itself as long as something is due. Each one that is refused ends what the
    // player has waiting, so there is a pause before the next.

    bool CanSend() const;
    /// It was answered, but what it was for is still due.
    void Pause();
    template <class TCmd>
    void Send(const Ref<TCmd>& cmd) {
        if (!CanSend() || !TryStart()) return;
        cmd->Hide()
            ->NotCancel()
            ->DisableErrorPopup()
            ->SwitchNotifierToSyncMode()
            ->IfError([request = Ref(this)] { request->Pause(); })
            ->IfOver([request = Ref(this)] { request->End(); })
            ->Execute();
    }

private:
    std::atomic<bool> _isRunning = false;
    std::atomic<DateTime> _pausedUntil = DateTime();
};

}
