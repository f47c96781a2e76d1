#pragma once

#include <mutex>

#include "base/List.h"
#include "net/WrapperCmd.h"
#include "services/log/NetworkState.h"

namespace vantrel {

class LogCommandResult;
class LogTestResult;

/// After a failed request, checks the device's connection and tests which URLs can be reached. Writes one record with
/// all results to the client's log.
class LogNetworkErrorCmd : public WrapperCmd<LogNetworkErrorCmd, Void, Void> {
public:
    explicit LogNetworkErrorCmd(const Ref<LogCommandResult>& commandResult);
    ~LogNetworkErrorCmd() override;
    void Execute() override;

private:
    /// Called after each test. `store` stores its result. The last call writes all results to the client's log.
    template <class Store>
    void Complete(Store store);

    const Ref<LogCommandResult> _commandResult;
    std::mutex _mutex;  // protects the fields below
    int32_t _unfinishedTests = 0;
    NetworkState _networkState = NetworkState::Error;
    List<Ref<LogTestResult>> _testResults = List<Ref<LogTestResult>>::New();
};

}
