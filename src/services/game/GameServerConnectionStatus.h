#pragma once

#include <atomic>
#include <cstdint>

#include "core/StaticEvent.h"

namespace vantrel {

struct GlobalEventConnectionChanged {};

/// Counts the calls to the game server that failed in a row. After three of them a new login is offered.
class GameServerConnectionStatus {
public:
    static constexpr int32_t MaxErrorsInRow = 3;

    static int32_t ErrorsInRaw() noexcept { return _errorsInRow.load(std::memory_order_relaxed); }
    static bool IsReloginRequired() noexcept { return ErrorsInRaw() >= MaxErrorsInRow; }
    static void OnHttpOk() noexcept { _errorsInRow.store(0, std::memory_order_relaxed); }
    static void OnHttpError() noexcept { _errorsInRow.fetch_add(1, std::memory_order_relaxed); }

    /// Whether the last call didn't get through. A change raises `GlobalEventConnectionChanged`.
    static bool IsLost() noexcept { return _isLost.load(std::memory_order_relaxed); }
    static void SetLost(bool isLost) {
        if (_isLost.exchange(isLost) != isLost) StaticEvent::DispatchEnqueue(GlobalEventConnectionChanged{});
    }

private:
    static constinit inline std::atomic<bool> _isLost = false;
    static constinit inline std::atomic<int32_t> _errorsInRow = 0;
};

}
