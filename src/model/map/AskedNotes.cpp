#include "model/map/AskedNotes.h"

#include "services/game/GameCmdCoordinator.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constexpr TimeSpan RetryInterval(TimeSpan::TicksPerMinute);

/// Returns the ids that should be requested from the server now. Leaves out ids that were requested within the last
/// minute, because the answer may still arrive. Also leaves out ids for which the server has already answered in this
/// session, because a second answer would bring nothing new.
List<int64_t> AskedNotes::Ids::SelectForRequest(const HashSet<int64_t>& unknownIds) {
    auto idsToRequest = List<int64_t>::New();
    if (!unknownIds) return idsToRequest;
    const auto now = System::Clock().Elapsed();
    const auto session = GameCmdCoordinator::Session();
    const std::lock_guard lock(_lock);
    // A new sign-in starts a new session, in which each id can be requested again.
    if (_session != session) {
        _session = session;
        _nextRequestTimes.Clear();
    }
    // Skip ids that were requested within the last minute. Also skip ids that the server has already answered:
    // Answered() has set their `nextRequestTime` to the maximum.
    for (const int64_t id : unknownIds) {
        if (const auto* nextRequestTime = _nextRequestTimes.Find(id); nextRequestTime && *nextRequestTime > now)
            continue;
        _nextRequestTimes.Set(id, now + RetryInterval);
        idsToRequest.Add(id);
    }
    return idsToRequest;
}

void AskedNotes::Ids::Answered(const List<int64_t>& ids) {
    if (!ids) return;
    // Never request these ids again in this session.
    const std::lock_guard lock(_lock);
    for (const int64_t id : ids)
        if (auto* nextRequestTime = _nextRequestTimes.Find(id)) *nextRequestTime = TimeSpan::MaxValue();
}

}
