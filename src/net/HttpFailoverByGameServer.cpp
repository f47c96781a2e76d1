/*
 * Supplies retry rules from the game server's settings and counts connection problems for the
 * report to it. Initialize() replaces the settings as a whole, and the getters load the current
 * ones at each call. Count() raises a counter, and AutorefreshStarting() hands out the changes
 * since its last report. All of this is static, so it is shared by all commands.
 */
#include "net/HttpFailoverByGameServer.h"

#include <mutex>

#include "base/AtomicRef.h"
#include "base/Number.h"
#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(FailoverSettings, Object,
    FIELD(ExtendedReadTimeoutEnabled, "e"),
    FIELD(Timeouts, "t"),
    FIELD(RetryPause, "p"))

VANTREL_TYPE(FailoverStatisticsDto, Object,
    FIELD(RetryRequestsSent, "n"),
    FIELD(Timeouts, "t"),
    FIELD(TimeoutsOnRead, "a"),
    FIELD(ExtendedTimeoutReadDone, "e"),
    FIELD(AbortDuringRead, "b"),
    FIELD(RequestsRestored, "d"),
    FIELD(RequestsResponsesNotFound, "m"))

static constinit AtomicRef<const FailoverSettings> Settings;
// Raised before it is returned, so the first id after a start of the process is "1". As it is
// atomic, threads never get the same id.
static constinit std::atomic<int64_t> RequestId = 0;
static constinit std::mutex StatisticsMutex;  // protects the next two variables
static constinit FailoverStatistics Statistics;
static constinit FailoverStatistics LastSentStatistics;

/// Returns the connection problems since the last report to the game server. `base` contains the numbers at the time of
/// that report. If a number hasn't changed, it is null in the result, so it isn't sent.
Ref<FailoverStatisticsDto> FailoverStatistics::GetDelta(const FailoverStatistics& base) const {
    const auto diffOrNull = [&](int32_t FailoverStatistics::* counter) {
        const int32_t diff = this->*counter - base.*counter;
        // A difference of 0 becomes an empty value, which marks the number as unchanged.
        return diff ? std::optional(diff) : std::nullopt;
    };
    auto delta = New<FailoverStatisticsDto>();
    delta->RetryRequestsSent = diffOrNull(&FailoverStatistics::RetryRequestsSent);
    delta->Timeouts = diffOrNull(&FailoverStatistics::Timeouts);
    delta->TimeoutsOnRead = diffOrNull(&FailoverStatistics::TimeoutsOnRead);
    delta->ExtendedTimeoutReadDone = diffOrNull(&FailoverStatistics::ExtendedTimeoutReadDone);
    delta->AbortDuringRead = diffOrNull(&FailoverStatistics::AbortDuringRead);
    delta->RequestsRestored = diffOrNull(&FailoverStatistics::RequestsRestored);
    delta->RequestsResponsesNotFound = diffOrNull(&FailoverStatistics::RequestsResponsesNotFound);
    return delta;
}

void HttpFailoverByGameServer::Initialize(const Ref<const FailoverSettings>& settings) {
    // Null keeps the settings that are already stored.
    if (settings) Settings.Store(settings);
}

void HttpFailoverByGameServer::AutorefreshStarting(Ref<FailoverStatisticsDto>& statistics) {
    const std::lock_guard lock(StatisticsMutex);
    // Each Count() raises Revision, so equal revisions mean that nothing has changed. Then
    // `statistics` is left untouched.
    if (LastSentStatistics.Revision >= Statistics.Revision) return;
    statistics = Statistics.GetDelta(LastSentStatistics);
    // This must follow GetDelta(), or all differences would be 0. If Timeouts was 3 at the last
    // report and is 5 now, the report contains 2, and the next one starts from 5.
    LastSentStatistics = Statistics;
}

void HttpFailoverByGameServer::Count(int32_t FailoverStatistics::* counter) {
    const std::lock_guard lock(StatisticsMutex);
    ++(Statistics.*counter);
    // Changes under the same lock as the counter, so a report can't see one without the other.
    ++Statistics.Revision;
}

bool HttpFailoverByGameServer::ReadTimeoutExtending() const {
    // The local reference keeps this object alive and makes both tests use the same settings, even
    // if Initialize() stores new ones meanwhile.
    const auto settings = Settings.Load();
    return settings && settings->ExtendedReadTimeoutEnabled;
}

List<int32_t> HttpFailoverByGameServer::Timeouts() const {
    const auto settings = Settings.Load();
    return settings ? settings->Timeouts : nullptr;
}

int32_t HttpFailoverByGameServer::RetryPause() const {
    const auto settings = Settings.Load();
    return settings ? settings->RetryPause : 0;
}

int32_t HttpFailoverByGameServer::Retries() const {
    const auto timeouts = Timeouts();
    // The list includes the first attempt, so three timeouts mean two retries. Before the settings
    // arrive there are none.
    return timeouts ? timeouts.Count() - 1 : 0;
}

String HttpFailoverByGameServer::GetNextRequestId() { return vantrel::ToString(++RequestId); }

}
