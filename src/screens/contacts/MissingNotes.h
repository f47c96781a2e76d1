#pragma once

#include <vector>

#include "base/Action.h"
#include "base/List.h"
#include "core/EventSubscriber.h"

namespace vantrel {

/// Requests missing notes of alliances for rows and cards. All requests of one frame are sent together. Each note is
/// requested only once per session, unless the request fails. Use this class only on the main thread.
class MissingNotes : public Object {
public:
    MissingNotes();

    /// Requests the note of an alliance, and calls `whenKnown` when the note has arrived. If the server doesn't send
    /// the note, `whenKnown` is never called. `whenKnown` should hold the row that it updates as a `Weak`, because the
    /// row can be destroyed earlier. You can call this function at each refresh: the same `whenKnown` still runs only
    /// once, and a failed request is repeated.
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
