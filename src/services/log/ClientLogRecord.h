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

/// Trouble with the network: a call that failed, with what could be reached then, or the start or end of an outage.
class LogRecordNetworkError : public Object {
    VANTREL_OBJECT(LogRecordNetworkError)
    /// The methods that game commands were calling when the record was made.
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

/// One record of the client's log, as it is stored and sent.
class ClientLogRecord : public Object {
    VANTREL_OBJECT(ClientLogRecord)
    // Filled in by the log; only the time as long as no player is loaded.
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
    /// The message must be free of secrets; values in the queries of addresses are hidden.
    static Ref<ClientLogRecord> FromMessage(const String& message);
};

}
