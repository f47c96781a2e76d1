#include "model/map/AskedNotes.h"

#include "services/game/GameCmdCoordinator.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constexpr TimeSpan RetryInterval(TimeSpan::TicksPerMinute);

List<int64_t> AskedNotes::Ids::Take(const HashSet<int64_t>& unknown) {
    auto taken = List<int64_t>::New();
    if (!unknown) return taken;
    const auto now = System::Clock().Elapsed();
    const auto session = GameCmdCoordinator::Session();
    const std::lock_guard lock(_lock);
    if (std::exchange(_session, session) != session) _next.Clear();
    for (const int64_t id : unknown) {
        if (const auto* next = _next.Find(id); next && *next > now) continue;
        _next.Set(id, now + RetryInterval);
        taken.Add(id);
    }
    return taken;
}

void AskedNotes::Ids::Answered(const List<int64_t>& ids) {
    if (!ids) return;
    const std::lock_guard lock(_lock);
    for (const int64_t id : ids)
        if (auto* next = _next.Find(id)) *next = TimeSpan::MaxValue();
}

}
