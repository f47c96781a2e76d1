#pragma once

#include <atomic>
#include <cstdint>

#include "base/AtomicRef.h"
#include "base/HashSet.h"
#include "base/String.h"
#include "core/IUserThread.h"
#include "core/timers/ThreadingIntervalTimer.h"
#include "net/ICmd.h"

namespace vantrel {

class AllianceLoader;

/// Keeps the player's state going: each second it is advanced to the server's time, and the server is asked for news
/// when nothing else is going on.
class UserThread : public Implements<Object, IUserThread> {
public:
    static constexpr int32_t TickMs = 1000;
    static constexpr int32_t AutoRefreshRetryTimeoutMs = 45'000;

    explicit UserThread(bool autoRefreshEnabled) noexcept : _autoRefreshEnabled(autoRefreshEnabled) {}

    bool AutoRefreshEnabled() const noexcept { return _autoRefreshEnabled; }
    void SetAutoRefreshEnabled(bool enabled) noexcept { _autoRefreshEnabled = enabled; }
    bool AutoRefreshAllowed() const noexcept override { return _autoRefreshAllowed; }
    void SetAutoRefreshAllowed(bool allowed) noexcept override { _autoRefreshAllowed = allowed; }
    void SetSuspended(bool suspended) override;
    void Dispose() override;

protected:
    void SetUp() override;

private:
    static constexpr int64_t Never = -1;

    void Tick();
    /// Does one step of a tick. One that fails doesn't keep the others from theirs, and is logged once, not each
    /// second.
    template <class Work>
    void Do(const char* step, Work work);
    void TryStartRefresh();
    void OnRefreshOk();
    void OnRefreshError();
    void OnRefreshOver();

    Ref<IIntervalTimer> _timer;
    Ref<AllianceLoader> _alliance;
    HashSet<String> _failing = HashSet<String>::New();  // steps, since they last worked
    std::atomic<bool> _autoRefreshEnabled;
    std::atomic<bool> _autoRefreshAllowed = true;
    std::atomic<bool> _suspended = false;
    AtomicRef<IHttpCmd> _refreshCmd;              // on its way
    std::atomic<int64_t> _refreshTimeMs = Never;  // when the last one started or failed; it holds the next one back
};

/// Asks the server for news. Weak: a program may do without.
[[gnu::weak]] Ref<IHttpCmd> MakeAutoRefreshCmd(Action<> onOk, Action<> onError, Action<> onOver);

}
