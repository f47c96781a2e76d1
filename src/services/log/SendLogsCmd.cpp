#include "services/log/SendLogsCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/ClientData.h"
#include "services/log/ClientLogRecord.h"
#include "services/log/LogServiceManager.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_TYPE(SendLogsInput, Object,
    FIELD(DeviceId, "i"),
    FIELD(DeviceInfo, "s"),
    FIELD(RecordFirst, "g"),
    FIELD(RecordsSkipped, "r"),
    FIELD(Records, "d"))

/// The records for an upload. The constructor gets them from the log and starts the upload. The destructor ends the
/// upload, even if the request was never sent. The log then deletes the records if the log service has accepted them
/// (`IsAccepted`).
class SendLogsCmd::AcquiredLogs : public Object {
public:
    ~AcquiredLogs() override {
        if (Records) AppModel::LogService().Release(IsAccepted);
    }

    const List<Ref<ClientLogRecord>> Records = AppModel::LogService().AcquireLogs();
    bool IsAccepted = false;
};

SendLogsCmd::SendLogsCmd() : SendLogsCmd(New<AcquiredLogs>()) {}
SendLogsCmd::SendLogsCmd(const Ref<AcquiredLogs>& logs) : LogCmd("SendLogs", MakeInput(*logs)), _logs(logs) {}
SendLogsCmd::~SendLogsCmd() = default;

/// Creates the input of the request: the stored records and the data of the device. If there are no records, returns an
/// empty input, because OnStarting() then cancels the request.
Ref<SendLogsInput> SendLogsCmd::MakeInput(const AcquiredLogs& logs) {
    auto input = New<SendLogsInput>();
    if (!logs.Records) return input;
    const auto client = AppModel::Auth().ClientData();
    input->DeviceId = client ? client->ClientGuid : String();
    input->DeviceInfo = AppModel::Settings().Device();
    input->RecordFirst = AppModel::LogService().RecordFirst();        // first record since the last upload
    input->RecordsSkipped = AppModel::LogService().RecordsSkipped();  // number of records deleted since then
    input->Records = logs.Records;
    return input;
}

bool SendLogsCmd::OnStarting() {
    _isCancelled = !_logs->Records || !LogServiceManager::IsEnabled();
    return _isCancelled;
}

void SendLogsCmd::OnOk() { _logs->IsAccepted = !_isCancelled; }

void SendLogsCmd::OnOver() {
    _logs = nullptr;
    LogCmd::OnOver();
}

}
