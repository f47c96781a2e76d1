#pragma once

#include <atomic>
#include <mutex>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class ClientLogRecord;

/// Stores the client's log of network errors on the device until the log service has accepted it. Each login server has
/// its own log. Does nothing if the sign-in hasn't sent the URL of a log service. Thread-safe. Errors in this class are
/// logged and never reach the caller.
class LogServiceManager : public Object {
public:
    /// The maximum size of the log file in bytes. If the file is larger, the oldest tenth of the records is deleted.
    static constexpr int64_t MaxFileSize = 1 << 20;

    LogServiceManager();
    ~LogServiceManager() override;

    static bool IsEnabled() noexcept;
    void Initialize() noexcept;
    /// Returns the folder with the log for the current login server.
    static String Folder();

    /// Adds the time and the player to the record, and writes it to the log. The caller must not change the record
    /// afterwards.
    void LogRecord(const Ref<ClientLogRecord>& record) noexcept;
    // Call these functions after each failure and each success of the network. They write a record only if the state
    // has changed.
    void LogStartNetworkUnreachable() noexcept;
    void LogEndNetworkUnreachable() noexcept;

    /// Returns the stored records for an upload. Returns null if there are none or another upload is running. Otherwise
    /// the caller must call Release() afterwards. During the upload, new records are written to a separate file.
    List<Ref<ClientLogRecord>> AcquireLogs() noexcept;
    /// Ends an upload. If `removeLogs` is true, deletes the uploaded records.
    void Release(bool removeLogs) noexcept;
    /// Adds records to the log that were written during an upload or before a player was loaded. They were stored in a
    /// separate file until now.
    void FlushLogs() noexcept;

    /// Returns the first record since the last upload, or null if there is none. The next upload contains it, even if
    /// it was deleted from the log file because the file was too large.
    Ref<ClientLogRecord> RecordFirst() const;
    /// Returns how many records were deleted since the last upload because the file was too large.
    int32_t RecordsSkipped() const;

    /// Returns the server's time if a player is loaded, and otherwise the device's time.
    static DateTime GetCurrentTime();

private:
    struct Author;

    // Call these functions only while `_mutex` is held.
    /// Selects the log of the current login server. If the server has changed, also reads the information about its
    /// stored records.
    void OpenFolder();
    String BuildLogId(const Author& author);
    void Flush(const Author& author);
    void TryShrink();
    void SaveInfo() noexcept;

    mutable std::mutex _mutex;  // protects the files and the fields below
    String _folder;
    bool _logsSending = false;
    Ref<ClientLogRecord> _firstSinceUpload;
    int32_t _deletedSinceUpload = 0;
    int64_t _lastRecordId = 0;

    std::atomic<bool> _networkAvailable = true;
};

}
