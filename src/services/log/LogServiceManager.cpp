#include "services/log/LogServiceManager.h"

#include <algorithm>
#include <utility>

#include "base/Register.h"
#include "core/Guarded.h"
#include "core/ModelManager.h"
#include "core/settings/BuildSettings.h"
#include "json/JsonMain.h"
#include "net/ServerTimeManager.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/UserSocialData.h"
#include "services/log/ClientLogRecord.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/side/LogServiceSettings.h"
#include "system/Clock.h"
#include "system/Digest.h"
#include "system/Files.h"
#include "system/System.h"

namespace vantrel {

VANTREL_MANAGER(LogService, LogServiceManager, .OnInit = &LogServiceManager::Initialize)

namespace {

constinit Logger Log("LogServiceManager");

/// Information about the stored log records, such as the number of the last one. It has its own file.
class LogInfo : public Object {
    VANTREL_OBJECT(LogInfo)
    Ref<ClientLogRecord> RecordFirst;
    int32_t RecordsSkipped = 0;
    int64_t LastRecordId = 0;
};
VANTREL_TYPE(LogInfo, Object,
    FIELD(RecordFirst, "t"),
    FIELD(RecordsSkipped, "c"),
    FIELD(LastRecordId, "l"))

String PathOf(const char* name) { return JoinPath(LogServiceManager::Folder(), name); }
/// The log file. It contains the records for the next upload, one per line.
String LogsPath() { return PathOf("logs.dat"); }
/// The temporary file. It contains records that were written during an upload or before a player was loaded.
/// FlushLogs() moves them to the log file later.
String TempLogsPath() { return PathOf("tempLogs.dat"); }
String InfoPath() { return PathOf("logsInfo.dat"); }

Ref<LogInfo> ReadInfo(const String& path) {
    return System::Files().Exists(path) ? JsonMain::FromJsonStr<LogInfo>(System::Files().Read(path)) : nullptr;
}

/// Reads the records of a log file. Skips damaged lines, because the program may have ended while it was writing a
/// line.
List<Ref<ClientLogRecord>> ReadRecords(const String& path) {
    auto records = List<Ref<ClientLogRecord>>::New();
    int32_t unreadable = 0;
    for (const auto& line : String(System::Files().Read(path)).Split('\n', /*dropEmpty=*/true)) {
        try {
            if (const auto record = JsonMain::FromJsonStr<ClientLogRecord>(line)) records.Add(record);
        } catch (const std::exception&) {
            ++unreadable;
        }
    }
    if (unreadable) Log.WarnFormat("Unreadable records skipped. [Count = {0}]", unreadable);
    return records;
}

}

/// The player who is stored with the records.
struct LogServiceManager::Author {
    int64_t UserId;
    int32_t ClusterId;
    String SocialId;

    /// Returns the current player, or an empty value if no player is loaded.
    static std::optional<Author> Current() {
        if (!AppModel::IsActive()) return std::nullopt;
        const auto account = AppModel::Settings().SocialUser();
        return Author{AppModel::UserId(), AppModel::Auth().GetCurrentClusterId().value_or(-1),
                      account && account->Data ? account->Data->SocialId : String()};
    }
};

LogServiceManager::LogServiceManager() = default;
LogServiceManager::~LogServiceManager() = default;

bool LogServiceManager::IsEnabled() noexcept {
    const auto settings = AppModel::Settings().LogService();
    return settings && settings->IsEnabled();
}

DateTime LogServiceManager::GetCurrentTime() {
    return AppModel::IsActive() ? AppModel::ServerTime().UtcNow() : System::Clock().UtcNow();
}

String LogServiceManager::Folder() {
    const auto login = AppModel::Settings().Login();
    // Each login server has its own folder. The name of the server can be a URL, which isn't a valid folder name. So
    // use a hash of the name.
    const auto server = DigestHex(DigestKind::Sha512, login ? login->Name.View() : "").Remove(32);
    return JoinPath(JoinPath(System::Files().DataFolder(), "logs"), server);
}

void LogServiceManager::Initialize() noexcept {
    _networkAvailable = true;
    const std::lock_guard lock(_mutex);
    _folder = nullptr;
    Guarded(Log, "LoadInfo() exception", [this] { OpenFolder(); });
}

void LogServiceManager::OpenFolder() {
    const auto folder = Folder();
    if (folder == _folder) return;
    _folder = folder;
    _logsSending = false;
    _firstSinceUpload = nullptr;
    _deletedSinceUpload = 0;
    _lastRecordId = 0;
    const auto info = ReadInfo(InfoPath());
    if (!info) return;  // the log of this server is new
    _firstSinceUpload = info->RecordFirst;
    _deletedSinceUpload = info->RecordsSkipped;
    _lastRecordId = info->LastRecordId;
}

/// Stores the information about the log, so that it is known after the next start of the program.
void LogServiceManager::SaveInfo() noexcept {
    Guarded(Log, "SaveInfo() exception", [this] {
        const auto info = New<LogInfo>();
        info->RecordFirst = _firstSinceUpload;
        info->RecordsSkipped = _deletedSinceUpload;
        info->LastRecordId = _lastRecordId;
        System::Files().Write(InfoPath(), JsonMain::ToJsonStr(info));
    });
}

String LogServiceManager::BuildLogId(const Author& author) {
    return Format("{0}_{1}_{2}_{3}", BuildSettingsConfig::ApplicationId(), author.ClusterId, author.UserId,
                  _lastRecordId++);
}

/// In two cases, writes it to the temporary file instead: during an upload, because the log file is deleted afterwards,
/// and before a player is loaded, because the record isn't complete yet. FlushLogs() moves these records to the log
/// file later.
void LogServiceManager::LogRecord(const Ref<ClientLogRecord>& record) noexcept {
    Guarded(Log, "LogRecord() exception", [&] {
        if (!IsEnabled()) return;
        const auto author = Author::Current();
        record->Time = GetCurrentTime();
        const std::lock_guard lock(_mutex);
        OpenFolder();
        if (author) {
            record->Id = BuildLogId(*author);
            record->UserId = author->UserId;
            record->UserSocialId = author->SocialId;
        }
        const bool mustWait = _logsSending || !author;
        if (mustWait) Log.Info("Log is sending or model not active. Log will be writed in temp file.");
        System::Files().Append(mustWait ? TempLogsPath() : LogsPath(), JsonMain::ToJsonStr(record) + "\n");
        if (!_firstSinceUpload) _firstSinceUpload = record;
        TryShrink();
        SaveInfo();
    });
}

void LogServiceManager::LogStartNetworkUnreachable() noexcept {
    if (!_networkAvailable.exchange(false)) return;
    Guarded(Log, "LogStartNetworkUnreachable() exception",
            [this] { LogRecord(ClientLogRecord::FromNetworkErrorStart(GetCurrentTime())); });
}

void LogServiceManager::LogEndNetworkUnreachable() noexcept {
    // This function is called for every response of the game server, so check the flag without writing first.
    if (_networkAvailable.load(std::memory_order_relaxed) || _networkAvailable.exchange(true)) return;
    Guarded(Log, "LogEndNetworkUnreachable() exception",
            [this] { LogRecord(ClientLogRecord::FromNetworkErrorEnd(GetCurrentTime())); });
}

/// Deletes the oldest tenth of the records if the log has become too large.
void LogServiceManager::TryShrink() {
    const auto path = LogsPath();
    auto& files = System::Files();
    if (!files.Exists(path) || files.Size(path) < MaxFileSize) return;
    const std::string text = files.Read(path);
    const auto recordCount = static_cast<int32_t>(std::count(text.begin(), text.end(), '\n'));  // one per line
    const int32_t deletedCount = recordCount / 10;
    if (!deletedCount) return;
    size_t firstKept = 0;
    for (int32_t i = 0; i < deletedCount; ++i) firstKept = text.find('\n', firstKept) + 1;
    files.Write(path, std::string_view(text).substr(firstKept));
    // The next upload reports how many records were deleted. It also contains the first record since the last upload.
    // So `_firstSinceUpload` keeps this record, even if it has just been deleted from the file.
    _deletedSinceUpload += deletedCount;
    Log.InfoFormat("Logs shrinked. [Count = {0}]", deletedCount);
}

List<Ref<ClientLogRecord>> LogServiceManager::AcquireLogs() noexcept {
    List<Ref<ClientLogRecord>> records;
    Guarded(Log, "GetLogs() exception", [&] {
        if (!IsEnabled()) return;
        const std::lock_guard lock(_mutex);
        OpenFolder();
        if (!System::Files().Exists(LogsPath())) return;
        if (_logsSending) return Log.Info("Log is sending. Null will be reterned.");
        const auto stored = ReadRecords(LogsPath());
        if (!stored.Count()) return;
        _logsSending = true;
        records = stored;
    });
    return records;
}

/// After the upload, moves the records that were written meanwhile from the temporary file to the log file.
void LogServiceManager::Release(bool removeLogs) noexcept {
    Guarded(Log, "SendLogs() exception", [&] {
        const std::lock_guard lock(_mutex);
        OpenFolder();
        // Don't check IsEnabled() here. The uploaded records must be deleted even if the log service was switched off
        // in the meantime. Otherwise they would be sent again when it is switched on.
        const bool wasSending = std::exchange(_logsSending, false);
        // If the login server has changed during the upload, OpenFolder() has selected the log of the new server and
        // has set `_logsSending` to false. Don't delete the new server's log, because it wasn't uploaded.
        if (!wasSending || !removeLogs) return;
        System::Files().Delete(LogsPath());
        _firstSinceUpload = nullptr;
        _deletedSinceUpload = 0;
        SaveInfo();
    });
    FlushLogs();
}

void LogServiceManager::FlushLogs() noexcept {
    Guarded(Log, "FlushLogs() exception", [this] {
        const auto author = Author::Current();
        if (!author || !IsEnabled()) return;
        const std::lock_guard lock(_mutex);
        OpenFolder();
        // Don't move records during an upload. The log file is deleted after the upload, and the moved records would be
        // lost.
        if (!_logsSending && System::Files().Exists(TempLogsPath())) Flush(*author);
    });
}

/// Moves the records in the temporary file to the log file. Records that were written before a player was loaded have
/// no id and no account (`UserSocialId`) yet. They get an id and the account of the current player (`author`).
void LogServiceManager::Flush(const Author& author) {
    const auto waiting = ReadRecords(TempLogsPath());
    std::string lines;
    for (const auto& record : waiting) {
        if (record->Id.IsNull()) record->Id = BuildLogId(author);
        if (record->UserSocialId.IsNull()) record->UserSocialId = author.SocialId;
        lines.append(JsonMain::ToJsonStr(record).View()) += '\n';
    }
    if (waiting.Count()) System::Files().Append(LogsPath(), lines);
    if (!_firstSinceUpload) _firstSinceUpload = waiting.FirstOrDefault();
    System::Files().Delete(TempLogsPath());
    Log.InfoFormat("Logs moved from temp file. [Count = {0}]", waiting.Count());
    TryShrink();
    SaveInfo();
}

Ref<ClientLogRecord> LogServiceManager::RecordFirst() const {
    const std::lock_guard lock(_mutex);
    return _firstSinceUpload;
}
int32_t LogServiceManager::RecordsSkipped() const {
    const std::lock_guard lock(_mutex);
    return _deletedSinceUpload;
}

}
