#pragma once

#include <vector>

#include "base/Action.h"
#include "base/List.h"
#include "core/EventSubscriber.h"

namespace vantrel {

/// Notes of alliances that rows and cards lack. Those missed in one frame are asked for together, and each once in a
/// session. Main thread only.
class MissingNotes : public Object {
public:
    MissingNotes();

    /// Calls back once the note is there, which may be never. Rows, which come and go, are to be held by a `Weak`. Who
    /// calls again with the same action waits once, and asks again after a failure.
    static void AwaitAlliance(int64_t id, Action<> whenKnown);

private:
    struct Wait {
        int64_t Id;
        Action<> WhenKnown;
        friend bool operator==(const Wait& a, const Wait& b) noexcept = default;
    };
    void Ask();
    void Tell();

    std::vector<Wait> _waiting;
    List<int64_t> _wanted = List<int64_t>::New();
    EventSubscriber _subscriber;
};

}
