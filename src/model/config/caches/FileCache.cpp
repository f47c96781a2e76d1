#include "model/config/caches/FileCache.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Utf16.h"
#include "core/LogManager.h"
#include "core/settings/BuildSettings.h"
#include "json/JsonMain.h"
#include "system/Clock.h"
#include "system/Compression.h"
#include "system/Files.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(FileCacheEntry, Object,
    FIELD(FileName, "n"),
    FIELD(Hash, "h"),
    FIELD(LoginServer, "s"),
    FIELD(ClientVersion, "v"),
    FIELD(CreationTime, "c"),
    FIELD(LastAccessTime, "a"))
VANTREL_TYPE(FileCacheIndex, Object,
    FIELD(Items, "l"))

namespace {

constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

String WithoutByteOrderMark(std::string_view text) {
    return text.starts_with(ByteOrderMark) ? text.substr(ByteOrderMark.size()) : text;
}

double ThousandCharacters(const String& text) { return static_cast<double>(Utf16::Length(text)) / 1024; }

}

/// Opens the cache. Deletes the files of older client versions, and files that the index doesn't list.
FileCache::FileCache(String loginServer, const char* name, const char* dataFileNameFormat, const char* indexFileName)
    : _name(name),
      _dataFileNameFormat(dataFileNameFormat),
      _indexFileName(indexFileName),
      _folder(System::Files().DataFolder()),
      _loginServer(std::move(loginServer)),
      _clientVersion(ParseInt32(BuildSettingsConfig::ClientVersion())) {
    LogManager::GetLogger(_name).InfoFormat("Path: {0}", _folder);
    LoadIndex();
    DeleteOldVersions();
    DeleteUnlisted();
}

List<Ref<FileCacheEntry>> FileCache::Items() const {
    return _index->Items.Where([this](const auto& entry) { return entry->LoginServer == _loginServer; });
}

String FileCache::Path(const String& name) const { return JoinPath(_folder, name); }

/// Loads the index, which lists the cached files. If the index can't be read, the cache starts empty.
void FileCache::LoadIndex() {
    auto& log = LogManager::GetLogger(_name);
    try {
        const auto path = Path(_indexFileName);
        if (!System::Files().Exists(path)) {
            log.Info("Initialize info");
        } else {
            _index = JsonMain::FromJsonStr<FileCacheIndex>(WithoutByteOrderMark(System::Files().Read(path)));
            if (_index && _index->Items) {
                _index->Items.RemoveAll([](const Ref<FileCacheEntry>& entry) { return !entry; });
                log.InfoFormat("Loaded info: {0} items", _index->Items.Count());
                return;
            }
            log.Info("Info is not loaded");
        }
    } catch (const std::exception&) {
        log.Error("Unable to load info, empty info will be used", ExceptionRef::Current());
    }
    _index = New<FileCacheIndex>();
    _index->Items = List<Ref<FileCacheEntry>>::New();
}

/// Saves the index, which lists the files in the cache. An error is only logged, because the client can download the
/// data again.
void FileCache::SaveIndex() const {
    auto& log = LogManager::GetLogger(_name);
    try {
        System::Files().Write(Path(_indexFileName), String::Concat({ByteOrderMark, JsonMain::ToJsonStr(_index)}));
        log.InfoFormat("Saved info: {0} items", _index->Items.Count());
    } catch (const std::exception&) {
        log.Error("Unable to save info, changes will not be applied", ExceptionRef::Current());
    }
}

/// Deletes the files that an older version of the client has written, because the format of the data may have changed.
/// Very old versions didn't store the login server, so an entry without one is also outdated.
void FileCache::DeleteOldVersions() {
    const auto isOld = [this](const Ref<FileCacheEntry>& entry) {
        return entry->ClientVersion < _clientVersion || entry->LoginServer.IsNull();
    };
    for (const auto& entry : _index->Items.Where(isOld)) {
        Remove(entry);
        LogManager::GetLogger(_name).InfoFormat("Deleted file with old version. [Name: {0}, Version: {1}]",
                                                entry->FileName, entry->ClientVersion);
    }
}

/// Deletes cached files that the index doesn't list. Such files remain if the program was terminated after it had
/// written a file and before it had updated the index.
void FileCache::DeleteUnlisted() {
    // Delete only files whose names fit `_dataFileNameFormat`, with any number in place of "{0}". Other files in the
    // folder don't belong to the cache.
    const std::string_view format = _dataFileNameFormat;
    const auto placeholderStart = format.find("{0}");
    const auto prefix = format.substr(0, placeholderStart), suffix = format.substr(placeholderStart + 3);
    try {
        for (const auto& name : System::Files().FilesIn(_folder)) {
            if (name.Size() <= static_cast<int32_t>(prefix.size() + suffix.size()) || !name.StartsWith(prefix) ||
                !name.EndsWith(suffix))
                continue;
            const auto number = name.View().substr(prefix.size(), name.View().size() - prefix.size() - suffix.size());
            if (number.find_first_not_of("0123456789") != std::string_view::npos) continue;
            if (!_index->Items.Any([&](const auto& entry) { return entry->FileName == name; })) DeleteFile(name);
        }
    } catch (const std::exception&) {
        LogManager::GetLogger(_name).Warn("Unable to look for files that are not in use", ExceptionRef::Current());
    }
}

void FileCache::DeleteFile(const String& name) const {
    try {
        System::Files().Delete(Path(name));
    } catch (const std::exception&) {
        LogManager::GetLogger(_name).Warn("Unable to delete file: " + name, ExceptionRef::Current());
    }
}

/// Reads the data from a file of the cache. If the file can't be read, deletes it and throws. The next login then loads
/// the data from the server again.
Ref<Object> FileCache::LoadData(const Ref<FileCacheEntry>& entry, const TypeInfo& type) {
    auto& log = LogManager::GetLogger(_name);
    try {
        const String json = WithoutByteOrderMark(Unpack(System::Files().Read(Path(entry->FileName))));
        Ref<Object> data;
        JsonCore::DeserializeStr(json, type, &data);
        if (!data) throw InvalidDataException("The file holds no record");
        log.InfoFormat("Loaded cached data: {0} ({1:0.##}KCh, \"{2}\")", entry->FileName, ThousandCharacters(json),
                       entry->Hash);
        entry->LastAccessTime = System::Clock().UtcNow();
        SaveIndex();
        return data;
    } catch (const std::exception&) {
        log.ErrorFormat(ExceptionRef::Current(), "Error on loading cached data: {0} (\"{1}\")", entry->FileName,
                        entry->Hash);
        Remove(entry);
        SaveIndex();
        throw;
    }
}

/// Writes data to a new file, whose name contains the current time. Returns the entry for the index, or null if the
/// file can't be written.
Ref<FileCacheEntry> FileCache::Write(const String& hash, const String& json) const {
    auto& log = LogManager::GetLogger(_name);
    auto entry = New<FileCacheEntry>();
    entry->CreationTime = entry->LastAccessTime = System::Clock().UtcNow();
    int64_t nameNumber = entry->CreationTime.Ticks();
    const auto isNameTaken = [&](const auto& other) { return other->FileName == entry->FileName; };
    do {
        entry->FileName = Format(_dataFileNameFormat, nameNumber++);
    } while (_index->Items.Any(isNameTaken));
    entry->Hash = hash;
    entry->LoginServer = _loginServer;
    entry->ClientVersion = _clientVersion;
    try {
        System::Files().Write(Path(entry->FileName), Pack(String::Concat({ByteOrderMark, json})));
        log.InfoFormat("Saved data cache: {0} ({1:0.##}KCh, \"{2}\")", entry->FileName, ThousandCharacters(json), hash);
        return entry;
    } catch (const std::exception&) {
        log.ErrorFormat(ExceptionRef::Current(), "Error on saving data cache: {0} (\"{1}\")", entry->FileName, hash);
        DeleteFile(entry->FileName);
        return nullptr;
    }
}

void FileCache::SaveData(const String& hash, const Object& data, int32_t keep) {
    auto& log = LogManager::GetLogger(_name);
    try {
        const auto entry = Write(hash, JsonCore::SerializeStr(&data));
        if (!entry) return;
        if (_index->Items.Count() > keep) {
            log.InfoFormat("Shrinking to {0} items", keep + 1);  // `keep` older files and the new one
            _index->Items = _index->Items.OrderByDescending(&FileCacheEntry::LastAccessTime);
            while (_index->Items.Count() > keep) {
                const auto leastRecentlyUsed = _index->Items.Last();
                Remove(leastRecentlyUsed);
                log.InfoFormat("Removed item: {0} (\"{1}\", created at {2}, last time accessed at {3})",
                               leastRecentlyUsed->FileName, leastRecentlyUsed->Hash, leastRecentlyUsed->CreationTime,
                               leastRecentlyUsed->LastAccessTime);
            }
        }
        _index->Items.Add(entry);
        SaveIndex();
    } catch (const std::exception&) {
        log.Error("Unable to save data", ExceptionRef::Current());
    }
}

void FileCache::Forget(const String& hash) {
    for (const auto& entry : Items().Where([&](const auto& item) { return item->Hash == hash; })) Remove(entry);
    SaveIndex();
}

void FileCache::Remove(const Ref<FileCacheEntry>& entry) {
    DeleteFile(entry->FileName);
    _index->Items.Remove(entry);  // Remove the entry last, because `entry` can be a reference into this list.
}

}
