#include "services/log/LogNetworkErrorCmd.h"

#include "core/AppModel.h"
#include "services/log/ClientLogRecord.h"
#include "services/log/GetNetworkStateCmd.h"
#include "services/log/LogCommandResult.h"
#include "services/log/LogServiceManager.h"
#include "services/log/TestCallCmd.h"
#include "services/settings/SettingsManager.h"
#include "services/side/LogServiceSettings.h"

namespace vantrel {

LogNetworkErrorCmd::LogNetworkErrorCmd(const Ref<LogCommandResult>& commandResult)
    : WrapperCmd("LogNetwork"), _commandResult(commandResult) {}
LogNetworkErrorCmd::~LogNetworkErrorCmd() = default;

/// Called after a failed request. Tests which URLs the device can reach, and asks for the type of its network
/// connection. All tests run at the same time. The last one writes the results to the client's log.
void LogNetworkErrorCmd::Execute() {
    Notifier.OnStarting();
    Notifier.OnRequestStart();
    const auto settings = AppModel::Settings().LogService();
    const auto urls = settings && settings->NetworkTestUrls ? settings->NetworkTestUrls : List<String>::New();
    // Set the number of tests before the first one starts, because it may finish before the next one starts.
    constexpr int32_t NetworkStateQuery = 1;
    _unfinishedTests = urls.Count() + NetworkStateQuery;
    // Each test calls Complete() when it has ended, even after a failure. `TestCallCmd` sends a request, so it reports
    // its end to IfOver(). `GetNetworkStateCmd` sends none, so it uses IfFinished(). In the sync mode, a command calls
    // Complete() on its own thread and doesn't wait for the main thread.
    for (const auto& url : urls)
        New<TestCallCmd>(url)
            ->SwitchNotifierToSyncMode()
            ->IfOver([self = Ref(this)](const Ref<TestCallCmd>& test) {
                self->Complete([&] { self->_testResults.Add(test->Result()); });
            })
            ->Execute();
    New<GetNetworkStateCmd>()
        ->SwitchNotifierToSyncMode()
        ->IfFinished([self = Ref(this)](const Ref<GetNetworkStateCmd>& query) {
            self->Complete([&] { self->_networkState = query->ResultDto; });
        })
        ->Execute();
}

/// Called when a test has finished. `store` stores its result. After the last test, writes all results to the client's
/// log.
template <class Store>
void LogNetworkErrorCmd::Complete(Store store) {
    {  // Release the lock before the callbacks run.
        const std::lock_guard lock(_mutex);
        store();
        if (--_unfinishedTests) return;
    }
    AppModel::LogService().LogRecord(ClientLogRecord::FromNetworkError(_networkState, _commandResult, _testResults));
    Notifier.OnOk();
    Notifier.OnFinished();
}

}
