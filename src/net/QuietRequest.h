#pragma once

#include <algorithm>
#include <mutex>

#include "base/Action.h"
#include "base/Object.h"
#include "base/TimeSpan.h"
#include "net/CmdNotifier.h"

namespace vantrel {

/// Requests of one kind that nobody taps: a tick, a row or an arriving note starts them. One is on its way at a time;
/// a refusal shows the player nothing, and the next one waits for a while then, twice as long after each further one:
///
///     if (HasExpired()) _refresh->Send(New<RefreshCmd>());
class QuietRequest : public Object {
public:
    /// For actions of the player's state: each one that is refused ends what the player has waiting.
    static constexpr TimeSpan LongPause{5 * TimeSpan::TicksPerMinute};

    static constexpr TimeSpan ShortPause{10 * TimeSpan::TicksPerSecond};

    /// `interval`: the least time from one to the next when all is well. `pause`: the first one after a refusal, which
    /// may be shorter; what was refused counts as not sent then.
    explicit QuietRequest(TimeSpan interval = {}) noexcept : QuietRequest(interval, std::max(interval, ShortPause)) {}
    QuietRequest(TimeSpan interval, TimeSpan pause) noexcept : _interval(interval), _pause(pause) {}

    bool IsRunning() const;
    /// False while one is on its way or a pause lasts.
    bool CanSend() const;
    /// False when it isn't sent.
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

    /// Before it is over: it was answered, but what it was for is still due, so this counts as a refusal.
    void Fail();

private:
    bool TryStart();
    void End();

    const TimeSpan _interval, _pause;
    mutable std::mutex _lock;
    bool _isRunning = false;
    int32_t _failures = 0;  // since the last success
    bool _hasFailed = false;
    TimeSpan _next;  // by the clock's elapsed time
};

}
