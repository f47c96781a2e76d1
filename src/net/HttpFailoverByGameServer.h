#pragma once

#include <atomic>
#include <optional>

#include "net/HttpFailover.h"

namespace vantrel {

/// The rules for repeating a request after a connection error. The game server sends them at the login.
class FailoverSettings : public Object {
    VANTREL_OBJECT(FailoverSettings)
    bool ExtendedReadTimeoutEnabled = false;
    /// Milliseconds for the first attempt and for each retry.
    List<int32_t> Timeouts;
    /// Milliseconds before each retry, unless the attempt before it has timed out.
    int32_t RetryPause = 0;
};

/// A report to the game server about connection problems: how many requests have timed out, how many were repeated, and
/// so on. Only contains what has happened since the last report. A number is null instead of 0.
class FailoverStatisticsDto : public Object {
    VANTREL_OBJECT(FailoverStatisticsDto)
    std::optional<int32_t> RetryRequestsSent;
    std::optional<int32_t> Timeouts;
    std::optional<int32_t> TimeoutsOnRead;
    std::optional<int32_t> ExtendedTimeoutReadDone;
    std::optional<int32_t> AbortDuringRead;
    std::optional<int32_t> RequestsRestored;
    std::optional<int32_t> RequestsResponsesNotFound;
};

/// Counts connection problems since the start of the program, such as timeouts and repeated requests.
struct FailoverStatistics {
    int32_t Revision = 0;  // the sum of all other members
    int32_t RetryRequestsSent = 0;
    int32_t Timeouts = 0;
    int32_t TimeoutsOnRead = 0;
    int32_t ExtendedTimeoutReadDone = 0;
    int32_t AbortDuringRead = 0;
    int32_t RequestsRestored = 0;
    int32_t RequestsResponsesNotFound = 0;

    Ref<FailoverStatisticsDto> GetDelta(const FailoverStatistics& base) const;
};

/// Repeats requests according to the settings that the game server has sent at the login. Before the login, no request
/// is repeated. All commands for the game server share one object of this class. So each request gets a unique id, and
/// the statistics contain the connection problems of all commands.
class HttpFailoverByGameServer : public Implements<Object, IHttpFailover> {
public:
    /// Stores the settings that the game server has sent. Does nothing if they are null.
    static void Initialize(const Ref<const FailoverSettings>& settings);
    /// The client regularly asks the game server for news, and reports connection problems in the same request. Sets
    /// `statistics` to the problems since the last call, or leaves it unchanged if there were none. If the request
    /// fails, this report is lost.
    static void AutorefreshStarting(Ref<FailoverStatisticsDto>& statistics);

    bool ReadTimeoutExtending() const override;
    int32_t Retries() const override;
    List<int32_t> Timeouts() const override;
    int32_t RetryPause() const override;
    String GetNextRequestId() override;
    void OnRetrySent() override { Count(&FailoverStatistics::RetryRequestsSent); }
    void OnTimeout() override { Count(&FailoverStatistics::Timeouts); }
    void OnTimeoutOnRead() override { Count(&FailoverStatistics::TimeoutsOnRead); }
    void OnExtendedTimeoutReadDone() override { Count(&FailoverStatistics::ExtendedTimeoutReadDone); }
    void OnRequestResultNotFound() override { Count(&FailoverStatistics::RequestsResponsesNotFound); }
    void OnRequestResultRestored() override { Count(&FailoverStatistics::RequestsRestored); }

private:
    static void Count(int32_t FailoverStatistics::* counter);
};

}
