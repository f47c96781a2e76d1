#pragma once

#include <cstdint>
#include <mutex>
#include <optional>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class JournalRecord;
class UserEditGuard;

/// Requests new records of the journal. They contain changes that other players have made to the player's state.
class JournalRefreshInput : public Object {
    VANTREL_OBJECT(JournalRefreshInput)
    int64_t LastKnownClientJournalRecordId = 0;
};

class JournalRefreshOutput : public Object {
    VANTREL_OBJECT(JournalRefreshOutput)
    List<Ref<JournalRecord>> Records;
};

/// Applies changes that other players have made to the player's state since its last refresh. The server writes such
/// changes to a journal, and sends all records after the last one that the client knows.
class JournalManager : public Object {
public:
    /// Sets the id of the last journal record whose change the player's state already contains.
    void SetLastJournalId(std::optional<int64_t> id);

    /// Returns the request for new journal records, or null if the client doesn't know the id of the last one yet.
    Ref<JournalRefreshInput> AutorefreshStarting() const;
    /// Applies the new journal records to the player's state. Locks the player's state for this. `response` can be
    /// null.
    void AutorefreshSucceeded(const Ref<JournalRefreshOutput>& response);

    static void ApplyEvent(UserEditGuard& user, const Ref<JournalRecord>& record);

private:
    std::optional<int64_t> LastJournalId() const;

    mutable std::mutex _lock;  // protects `_lastJournalId`
    std::optional<int64_t> _lastJournalId;
};

}
