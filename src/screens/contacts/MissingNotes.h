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

    /// Calls `whenKnown` when the note has arrived, but never if the server doesn't send it. A row can be destroyed
    /// earlier, so `whenKnown` should hold it as a `Weak`. The function can be called again with the same action, for
    /// example at each refresh. The action then still runs only once, and a failed request is repeated.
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
