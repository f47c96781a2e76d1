#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "services/log/NetworkState.h"

namespace vantrel {

class LogCommandResult;
class LogTestResult;

/// Describes a network problem. This is either a failed request with the results of some tests, or the start or end of
/// a time without connection.
class LogRecordNetworkError : public Object {
    VANTREL_OBJECT(LogRecordNetworkError)
    /// The server methods of the game commands that were running when the record was created.
    List<String> ActiveGameCommands;
    Ref<LogCommandResult> Command;
    List<Ref<LogTestResult>> Tests;
    std::optional<NetworkState> DeviceNetworkState;
    std::optional<DateTime> UnreachableStartTime;
    std::optional<DateTime> UnreachableEndTime;
};

class LogRecordMessage : public Object {
    VANTREL_OBJECT(LogRecordMessage)
    String Message;
};

/// A record of the client's log, in the form in which it is stored and sent.
class ClientLogRecord : public Object {
    VANTREL_OBJECT(ClientLogRecord)
    // LogServiceManager::LogRecord() sets these fields. `Id` and the fields about the player are unknown until a player
    // is loaded. Then FlushLogs() adds `Id` and `UserSocialId` to the older records.
    String Id;
    DateTime Time;
    std::optional<int64_t> UserId;
    String UserSocialId;

    Ref<LogRecordNetworkError> NetworkError;
    Ref<LogRecordMessage> Message;

    static Ref<ClientLogRecord> FromNetworkErrorStart(DateTime startTime);
    static Ref<ClientLogRecord> FromNetworkErrorEnd(DateTime endTime);
    static Ref<ClientLogRecord> FromNetworkError(std::optional<NetworkState> state,
                                                 const Ref<LogCommandResult>& command,
                                                 const List<Ref<LogTestResult>>& tests);
    /// `message` must not contain secrets. Only the values of URL parameters are removed automatically.
    static Ref<ClientLogRecord> FromMessage(const String& message);
};

}
