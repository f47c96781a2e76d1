#pragma once

#include <mutex>

#include "base/Dictionary.h"
#include "base/HashSet.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

/// Remembers for which players, alliances and locations the client has requested the public data in this session. This
/// prevents repeated requests for ids that the server doesn't know either.
class AskedNotes : public Object {
public:
    class Ids {
    public:
        /// Returns the ids that should be requested now, and marks them as requested. An id whose answer never arrived
        /// is returned again after a while.
        List<int64_t> SelectForRequest(const HashSet<int64_t>& unknownIds);
        void Answered(const List<int64_t>& ids);

    private:
        std::mutex _lock;
        int32_t _session = 0;
        // The time when an id may be requested again, measured with `System::Clock().Elapsed()`.
        Dictionary<int64_t, TimeSpan> _nextRequestTimes = Dictionary<int64_t, TimeSpan>::New();
    };

    Ids Users, Alliances, Locations, OccupiedUsers;
};

}
