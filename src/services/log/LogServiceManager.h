#pragma once

#include <atomic>
#include <mutex>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class ClientLogRecord;

/// Keeps the client's log of its own network trouble on the device, until the log service has taken it. Writes and
/// sends nothing unless the sign-in has named that service. From any thread; what goes wrong here is logged and reaches
/// nobody, since the log must never stand in the way of what it tells of.
class LogServiceManager : public Object {
public:
    /// In bytes. A longer file loses its oldest tenth.
    static constexpr int64_t MaxFileSize = 1 << 20;

    LogServiceManager();
    ~LogServiceManager() override;

    static bool IsEnabled() noexcept;
    /// Reads what is known of the stored records.
    void Initialize() noexcept;

    /// Fills in when and by whom, and writes the record. It must not be changed any more.
    void LogRecord(const Ref<ClientLogRecord>& record) noexcept;
    // Of an outage only the first failure and the first success after it are written.
    void LogStartNetworkUnreachable() noexcept;
    void LogEndNetworkUnreachable() noexcept;

    /// The stored records, for an upload. Absent when there are none or an upload has them; else `Release` must follow.
    /// Meanwhile new records wait in a file of their own.
    List<Ref<ClientLogRecord>> AcquireLogs() noexcept;
    /// Ends an upload. Records that the service has accepted are removed.
    void Release(bool removeLogs) noexcept;
    /// Brings in the records that were waiting for an upload to end or for a player.
    void FlushLogs() noexcept;

    /// The first record since the last upload.
    Ref<ClientLogRecord> RecordFirst() const;
    /// How many records the file has lost since then.
    int32_t RecordsSkipped() const;

    /// The server's as long as a player is loaded.
    static DateTime GetCurrentTime();

private:
    struct Author;

    // Under the lock.
    String BuildLogId(const Author& author);
    void Flush(const Author& author);
    void TryShrink();
    void SaveInfo() noexcept;

    mutable std::mutex _mutex;  // of the files and the members below
    bool _logsSending = false;
    Ref<ClientLogRecord> _recordFirst;
    int32_t _recordsSkipped = 0;
    int64_t _lastRecordId = 0;

    std::atomic<bool> _networkAvailable = true;
};

}
