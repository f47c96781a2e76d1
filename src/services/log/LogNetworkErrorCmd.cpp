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

void LogNetworkErrorCmd::Execute() {
    Notifier.OnStarting();
    Notifier.OnRequestStart();
    const auto settings = AppModel::Settings().LogService();
    const auto urls = settings && settings->NetworkTestUrls ? settings->NetworkTestUrls : List<String>::New();
    // Set the number before the first test starts, because a test may finish before the next one starts.
    _pending = urls.Count() + 1;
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

template <class Store>
void LogNetworkErrorCmd::Complete(Store store) {
    {
        const std::lock_guard lock(_mutex);
        store();
        if (--_pending) return;
    }
    AppModel::LogService().LogRecord(ClientLogRecord::FromNetworkError(_networkState, _commandResult, _testResults));
    Notifier.OnOk();
    Notifier.OnFinished();
}

}
