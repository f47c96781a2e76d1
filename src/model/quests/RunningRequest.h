#pragma once

#include <atomic>

#include "base/Object.h"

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

private:
    std::atomic<bool> _isRunning = false;
};

}
