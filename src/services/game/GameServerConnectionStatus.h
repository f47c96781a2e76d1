#pragma once

#include <atomic>
#include <cstdint>

#include "core/StaticEvent.h"

namespace vantrel {

struct GlobalEventConnectionChanged {};

/// Counts consecutive failed requests to the game server. After three failures, the error popup offers a new login
/// instead of "Continue".
class GameServerConnectionStatus {
public:
    static constexpr int32_t MaxErrorsInRow = 3;

    static int32_t ErrorsInARow() noexcept { return _errorsInRow.load(std::memory_order_relaxed); }
    static bool IsReloginRequired() noexcept { return ErrorsInARow() >= MaxErrorsInRow; }
    static void OnHttpOk() noexcept {
        _errorsInRow.store(0, std::memory_order_relaxed);
        _isLossReported.store(false, std::memory_order_relaxed);
    }
    static void OnHttpError() noexcept { _errorsInRow.fetch_add(1, std::memory_order_relaxed); }

    /// Returns true if a popup has told the player about the lost connection, and no request has succeeded since then.
    static bool IsLossReported() noexcept { return _isLossReported.load(std::memory_order_relaxed); }
    static void SetLossReported() noexcept { _isLossReported.store(true, std::memory_order_relaxed); }

    /// Returns true if the last request didn't reach the server. SetLost() raises `GlobalEventConnectionChanged` if the
    /// value changes.
    static bool IsLost() noexcept { return _isLost.load(std::memory_order_relaxed); }
    static void SetLost(bool isLost) {
        if (_isLost.exchange(isLost) != isLost) StaticEvent::DispatchEnqueue(GlobalEventConnectionChanged{});
    }

private:
    static constinit inline std::atomic<bool> _isLost = false;
    static constinit inline std::atomic<bool> _isLossReported = false;
    static constinit inline std::atomic<int32_t> _errorsInRow = 0;
};

}
