#pragma once

#include <atomic>
#include <optional>

#include "net/HttpFailover.h"

namespace vantrel {

/// The game server's wishes, from the sign-in.
class FailoverSettings : public Object {
    VANTREL_OBJECT(FailoverSettings)
    bool ExtendedReadTimeoutEnabled = false;
    /// Milliseconds for the first attempt and for each retry.
    List<int32_t> Timeouts;
};

/// What happened since the last report; absent counts didn't change.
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

/// Events since the program's start.
struct FailoverStatistics {
    int32_t Revision = 0;  // how many of all kinds
    int32_t RetryRequestsSent = 0;
    int32_t Timeouts = 0;
    int32_t TimeoutsOnRead = 0;
    int32_t ExtendedTimeoutReadDone = 0;
    int32_t AbortDuringRead = 0;
    int32_t RequestsRestored = 0;
    int32_t RequestsResponsesNotFound = 0;

    Ref<FailoverStatisticsDto> GetDelta(const FailoverStatistics& base) const;
};

/// Retries as the game server told at sign-in, none before. All commands to it share one, and so its ids and counts.
class HttpFailoverByGameServer : public Implements<Object, IHttpFailover> {
public:
    /// Absent settings leave all as it is.
    static void Initalize(const Ref<const FailoverSettings>& settings);
    /// Fills in what the server hasn't been told yet, for a request about to be sent; nothing new leaves it alone. It
    /// counts as told even if that request fails.
    static void AutorefreshStarting(Ref<FailoverStatisticsDto>& statistics);

    bool ReadTimeoutExtending() const override;
    int32_t Retries() const override;
    List<int32_t> Timeouts() const override;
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
