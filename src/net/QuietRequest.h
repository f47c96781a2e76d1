#pragma once

#include <algorithm>
#include <mutex>

#include "base/Action.h"
#include "base/Object.h"
#include "base/TimeSpan.h"
#include "net/CmdNotifier.h"

namespace vantrel {

/// Sends requests that the player hasn't started by a tap, for example from a timer. Only one request runs at a time.
/// Errors aren't shown to the player. After an error there is a pause, which doubles with each further error.
///
///     if (HasExpired()) _refresh->Send(New<RefreshCmd>());
class QuietRequest : public Object {
public:
    /// The pause for commands that change the player's state. It is long, because each refused command also cancels the
    /// player's waiting commands.
    static constexpr TimeSpan LongPause{5 * TimeSpan::TicksPerMinute};

    static constexpr TimeSpan ShortPause{10 * TimeSpan::TicksPerSecond};

    /// `interval` is the minimum time from the start of one request to the start of the next. `pause` is the first
    /// pause after an error. It may be shorter than the interval.
    explicit QuietRequest(TimeSpan interval = {}) noexcept : QuietRequest(interval, std::max(interval, ShortPause)) {}
    QuietRequest(TimeSpan interval, TimeSpan pause) noexcept : _interval(interval), _pause(pause) {}

    bool IsRunning() const;
    /// Returns true if a request may start now. Returns false while another request is running, until the interval has
    /// passed, and during the pause after an error.
    bool CanSend() const;
    /// Sends the request if CanSend() is true. Otherwise returns false.
    template <class TCmd>
    bool Send(const Ref<TCmd>& cmd, Action<> onOver = nullptr) {
        if (!TryStart()) return false;
        if constexpr (requires { cmd->DisableErrorPopup(); }) cmd->DisableErrorPopup();
        if constexpr (requires { cmd->Hide()->NotCancel(); }) cmd->Hide()->NotCancel();
        const Ref self(this);
        cmd->Follow(CmdEvent::Error, [self] { self->Fail(); })
            ->FollowToEnd([self, onOver = std::move(onOver)] {
                self->End();
                onOver.SafeInvoke();
            })
            ->Execute();
        return true;
    }

    /// Treats the running request as failed, so that a pause follows. Call this if the server has answered, but the
    /// request didn't have the expected effect.
    void Fail();

private:
    bool TryStart();
    void End();

    const TimeSpan _interval, _pause;
    mutable std::mutex _lock;
    bool _isRunning = false;
    int32_t _failures = 0;  // since the last successful request
    bool _hasFailed = false;
    TimeSpan _next;  // the earliest time for the next request, by IClock::Elapsed()
};

}
