#pragma once

#include <atomic>
#include <cstdint>

#include "base/AtomicRef.h"
#include "base/HashSet.h"
#include "base/Hook.h"
#include "base/String.h"
#include "core/IUserThread.h"
#include "core/timers/ThreadingIntervalTimer.h"
#include "net/ICmd.h"

namespace vantrel {

class AllianceLoader;
class TestCallCmd;

/// Advances the player's state to the server's time each second. Requests updates from the server while no other
/// request is running.
class UserThread : public Implements<Object, IUserThread> {
public:
    static constexpr int32_t TickMs = 1000;
    static constexpr int32_t AutoRefreshRetryTimeoutMs = 45'000;

    explicit UserThread(bool autoRefreshEnabled) noexcept : _autoRefreshEnabled(autoRefreshEnabled) {}

    bool AutoRefreshEnabled() const noexcept { return _autoRefreshEnabled; }
    void SetAutoRefreshEnabled(bool enabled) noexcept { _autoRefreshEnabled = enabled; }
    bool AutoRefreshAllowed() const noexcept override { return _autoRefreshAllowed; }
    void SetAutoRefreshAllowed(bool allowed) noexcept override { _autoRefreshAllowed = allowed; }
    void SetResultUnknown() noexcept override;
    bool IsResultUnknown() const noexcept override;
    void SetSuspended(bool suspended) override;
    void Dispose() override;

protected:
    void SetUp() override;

private:
    static constexpr int64_t Never = -1;
    static constexpr int64_t HangingRefreshMs = 10'000;  // when the connection is back, longer refreshes are aborted
    /// Says if the client knows whether the server has carried out the player's last action. `Requested` means that the
    /// client has asked the server for the result.
    enum class LastResult : uint8_t { Known, Unknown, Requested };

    void Tick();
    template <class Work>
    void RunStep(const char* step, Work work);
    void TryStartRefresh();
    void OnRefreshOk();
    void OnRefreshError(bool isConnectionLost);
    void OnRefreshOver();
    void Ping();
    void OnPingOver(const Ref<TestCallCmd>& ping);

    Ref<IIntervalTimer> _timer;
    Ref<AllianceLoader> _alliance;
    HashSet<String> _failingSteps = HashSet<String>::New();  // the steps that failed the last time
    std::atomic<bool> _autoRefreshEnabled;
    std::atomic<bool> _autoRefreshAllowed = true;
    std::atomic<bool> _suspended = false;
    AtomicRef<IHttpCmd> _refreshCmd;              // the running request, or null
    // The time when the last refresh started or failed, or `Never` if it has succeeded. After a failure, the next
    // refresh starts only after `AutoRefreshRetryTimeoutMs`, or when the lost connection is back.
    std::atomic<int64_t> _lastRefreshMs = Never;
    // True if the last refresh or action has failed because of the connection, and the server hasn't answered since.
    std::atomic<bool> _isConnectionLost = false;
    std::atomic<bool> _isPinging = false;
    std::atomic<LastResult> _lastResult = LastResult::Known;
};

/// Creates the command that requests updates from the server.
struct MakeAutoRefreshCmd
    : Hook<Ref<IHttpCmd>(Action<> onOk, Action<bool /*isConnectionLost*/> onError, Action<> onOver)> {};

}
