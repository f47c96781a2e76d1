/*
 * Turns network failures, connection changes and plain messages into log records, and maps their
 * fields to the short keys of the stored JSON. Each factory fills either the network part or the
 * message part and leaves the other null. LogServiceManager::LogRecord() then completes the record
 * and appends it to a file as one line.
 */
#include "services/log/ClientLogRecord.h"

#include "base/Register.h"
#include "base/text/Url.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/log/LogCommandResult.h"
#include "services/log/TestCallCmd.h"

namespace vantrel {

// ReadRecords() parses stored lines with these same keys, so a changed key no longer matches
// records already on the device. Keys are per type: "t" means `Tests` here but `Time` in
// `ClientLogRecord`.
VANTREL_TYPE(LogRecordNetworkError, Object,
    FIELD(ActiveGameCommands, "a"),
    FIELD(Command, "c"),
    FIELD(Tests, "t"),
    FIELD(DeviceNetworkState, "d"),
    FIELD(UnreachableStartTime, "k"),
    FIELD(UnreachableEndTime, "l"))

VANTREL_TYPE(LogRecordMessage, Object,
    FIELD(Message, "m"))

VANTREL_TYPE(ClientLogRecord, Object,
    FIELD(Id, "i"),
    FIELD(Time, "t"),
    FIELD(UserId, "u"),
    FIELD(UserSocialId, "s"),
    FIELD(NetworkError, "ne"),
    FIELD(Message, "ms"))

static Ref<ClientLogRecord> Make(const Ref<LogRecordNetworkError>& error) {
    auto record = New<ClientLogRecord>();
    record->NetworkError = error;
    return record;
}

Ref<ClientLogRecord> ClientLogRecord::FromNetworkErrorStart(DateTime startTime) {
    auto error = New<LogRecordNetworkError>();
    error->UnreachableStartTime = startTime;
    return Make(error);
}

Ref<ClientLogRecord> ClientLogRecord::FromNetworkErrorEnd(DateTime endTime) {
    auto error = New<LogRecordNetworkError>();
    // The start stays empty, because LogStartNetworkUnreachable() has already written it in its
    // own record.
    error->UnreachableEndTime = endTime;
    return Make(error);
}

/// Creates a record about a failed request (`command`). After the failure, the client has tested its network
/// connection. The record also contains the results: the type of the connection (`state`) and which URLs can be reached
/// (`tests`).
Ref<ClientLogRecord> ClientLogRecord::FromNetworkError(std::optional<NetworkState> state,
                                                       const Ref<LogCommandResult>& command,
                                                       const List<Ref<LogTestResult>>& tests) {
    auto error = New<LogRecordNetworkError>();
    // LogNetworkErrorCmd calls this after its last test, so the list can differ from the commands
    // running at the failure.
    error->ActiveGameCommands = GameCmdCoordinator::GetRunningCommands();
    error->Command = command;
    error->Tests = tests;
    error->DeviceNetworkState = state;
    return Make(error);
}

Ref<ClientLogRecord> ClientLogRecord::FromMessage(const String& message) {
    auto record = New<ClientLogRecord>();
    record->Message = New<LogRecordMessage>();
    record->Message->Message = HideQueryValues(message);
    return record;
}

}
