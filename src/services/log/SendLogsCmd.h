#pragma once

#include "base/List.h"
#include "services/side/LogCmd.h"

namespace vantrel {

class ClientLogRecord;
class DeviceData;

class SendLogsInput : public Object {
    VANTREL_OBJECT(SendLogsInput)
    String DeviceId;
    Ref<DeviceData> DeviceInfo;
    Ref<ClientLogRecord> RecordFirst;
    int32_t RecordsSkipped = 0;
    List<Ref<ClientLogRecord>> Records;
};

/// Sends the client's log to the log service. Does nothing if there is no log, so it can be executed at any time.
class SendLogsCmd : public LogCmd<SendLogsCmd, SendLogsInput, Void> {
public:
    SendLogsCmd();
    ~SendLogsCmd() override;

protected:
    bool OnStarting() override;
    void OnOk() override;
    void OnOver() override;

private:
    class AcquiredLogs;
    explicit SendLogsCmd(const Ref<AcquiredLogs>& logs);
    static Ref<SendLogsInput> MakeInput(const AcquiredLogs& logs);

    Ref<AcquiredLogs> _logs;
    bool _isCancelled = false;
};

}
