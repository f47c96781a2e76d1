#pragma once

#include <mutex>

#include "base/List.h"
#include "net/WrapperCmd.h"
#include "services/log/NetworkState.h"

namespace vantrel {

class LogCommandResult;
class LogTestResult;

/// Finds out, after a call has failed, how the device is connected and what can be reached, and puts it all into one
/// record of the client's log.
class LogNetworkErrorCmd : public WrapperCmd<LogNetworkErrorCmd, Void, Void> {
public:
    explicit LogNetworkErrorCmd(const Ref<LogCommandResult>& commandResult);
    ~LogNetworkErrorCmd() override;
    void Execute() override;

private:
    /// One of the questions is answered; `store` keeps the answer. The last one writes the record.
    template <class Store>
    void Complete(Store store);

    const Ref<LogCommandResult> _commandResult;
    std::mutex _mutex;  // of the members below
    int32_t _pending = 0;
    NetworkState _networkState = NetworkState::Error;
    List<Ref<LogTestResult>> _testResults = List<Ref<LogTestResult>>::New();
};

}
