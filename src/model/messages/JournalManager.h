#pragma once

#include <cstdint>
#include <mutex>
#include <optional>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class JournalRecord;
class UserEditGuard;

/// The journal's part of an automatic refresh.
class JournalRefreshInput : public Object {
    VANTREL_OBJECT(JournalRefreshInput)
    int64_t LastKnownClientJournalRecordId = 0;
};

class JournalRefreshOutput : public Object {
    VANTREL_OBJECT(JournalRefreshOutput)
    List<Ref<JournalRecord>> Records;
};

/// Applies what others did to the player's state between two refreshes of it. The server keeps a journal of that and
/// sends what comes after the last record that the client knows.
class JournalManager : public Object {
public:
    /// The state is as of that record.
    void SetLastJournalId(std::optional<int64_t> id);

    /// Absent as long as no record is known: then there is nothing to ask for.
    Ref<JournalRefreshInput> AutorefreshStarting() const;
    /// Takes the edit guard. The response may be absent.
    void AutorefreshSucceed(const Ref<JournalRefreshOutput>& response);

    static void ApplyEvent(UserEditGuard& user, const Ref<JournalRecord>& record);

private:
    std::optional<int64_t> LastJournalId() const;

    mutable std::mutex _lock;  // of the id
    std::optional<int64_t> _lastJournalId;
};

}
