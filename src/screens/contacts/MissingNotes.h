#pragma once

#include <vector>

#include "base/Action.h"
#include "base/List.h"
#include "core/EventSubscriber.h"

namespace vantrel {

/// Requests the public data (notes) of alliances that a row or card shows but the client doesn't know yet. All requests
/// of one frame are sent together. Each note is requested only once per session, unless the request fails. Use this
/// class only on the main thread.
class MissingNotes : public Object {
public:
    MissingNotes();

    /// Requests the public data (note) of an alliance, and calls `whenKnown` when it has arrived. A row can call this
    /// function at each refresh: `whenKnown` still runs only once, and a failed request is repeated. `whenKnown` should
    /// refer to the row with a `Weak`, because the row can be destroyed before the answer arrives. If the server
    /// doesn't send the note, `whenKnown` is never called.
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
