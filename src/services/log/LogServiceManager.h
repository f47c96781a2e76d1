#pragma once

#include <atomic>
#include <mutex>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class ClientLogRecord;

/// Stores the client's log of its network errors on the device until the log service has accepted it. Each login server
/// has a log of its own. Writes and sends nothing unless the sign-in has named a log service. Can be called from any
/// thread. Errors in this class are logged and never reach the caller.
class LogServiceManager : public Object {
public:
    /// In bytes. A longer file loses its oldest tenth.
    static constexpr int64_t MaxFileSize = 1 << 20;

    LogServiceManager();
    ~LogServiceManager() override;

    static bool IsEnabled() noexcept;
    void Initialize() noexcept;
    /// Returns the folder with the log for the current login server.
    static String Folder();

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
    /// Reads the information about the stored records if the login server has changed.
    void OpenFolder();
    String BuildLogId(const Author& author);
    void Flush(const Author& author);
    void TryShrink();
    void SaveInfo() noexcept;

    mutable std::mutex _mutex;  // of the files and the members below
    String _folder;
    bool _logsSending = false;
    Ref<ClientLogRecord> _recordFirst;
    int32_t _recordsSkipped = 0;
    int64_t _lastRecordId = 0;

    std::atomic<bool> _networkAvailable = true;
};

}
