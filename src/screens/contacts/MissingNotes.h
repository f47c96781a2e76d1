#pragma once

#include <vector>

#include "base/Action.h"
#include "base/List.h"
#include "core/EventSubscriber.h"

namespace vantrel {

/// Requests missing notes of alliances for rows and cards. All requests of one frame are sent together. Each note is
/// requested only once per session. Use this class only on the main thread.
class MissingNotes : public Object {
public:
    MissingNotes();

    /// Calls `whenKnown` when the note has arrived. This may never happen. Rows can be destroyed before, so bind them
    /// with a `Weak`. A repeated call with the same action doesn't register it twice, but sends a new request if the
    /// first one has failed.
    static void AwaitAlliance(int64_t id, Action<> whenKnown);

private:
    struct Wait {
        int64_t Id;
        Action<> WhenKnown;
        friend bool operator==(const Wait& a, const Wait& b) noexcept = default;
    };
    void RequestMissing();
    void CallWaiting();

    std::vector<Wait> _waiting;
    List<int64_t> _wanted = List<int64_t>::New();
    EventSubscriber _subscriber;
};

}
