#pragma once

#include <mutex>

#include "base/Dictionary.h"
#include "base/HashSet.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

/// Of which players, alliances and places the server was asked for notes in this session. Those that it doesn't know
/// either aren't asked for with each row that names them.
class AskedNotes : public Object {
public:
    class Ids {
    public:
        /// Those that haven't been asked for, and those whose answer never came, after a while.
        List<int64_t> Take(const HashSet<int64_t>& unknown);
        void Answered(const List<int64_t>& ids);

    private:
        std::mutex _lock;
        int32_t _session = 0;
        Dictionary<int64_t, TimeSpan> _next = Dictionary<int64_t, TimeSpan>::New();  // by the clock's elapsed time
    };

    Ids Users, Alliances, Locations, OccupiedUsers;
};

}
