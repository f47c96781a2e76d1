#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Describes a file in the cache. The file contains compressed data from a login server.
class FileCacheEntry : public Object {
    VANTREL_OBJECT(FileCacheEntry)
    String FileName;
    String Hash;  // computed by the server
    String LoginServer;  // its name; null in indexes of older builds
    int32_t ClientVersion = 0;  // of the build that wrote it
    DateTime CreationTime;
    DateTime LastAccessTime;
};

class FileCacheIndex : public Object {
    VANTREL_OBJECT(FileCacheIndex)
    List<Ref<FileCacheEntry>> Items;
};

/// Stores large data from the login servers in files, for example the game's configuration. Data from one login server
/// is never used for another one, because a server could send false data with an equal hash. If a file can't be read,
/// the next login downloads the data again. The class isn't thread-safe.
class FileCache {
public:
    /// Opens the cache for the data from `loginServer`, and deletes the files of older client versions. `name` is used
    /// for the log. `dataFileNameFormat` is the format for the names of the data files, for example "static-{0}.dat".
    /// "{0}" is replaced by the time when the file was written.
    FileCache(String loginServer, const char* name, const char* dataFileNameFormat, const char* indexFileName);

    /// Returns the index entries of the files that contain data from the cache's login server.
    List<Ref<FileCacheEntry>> Items() const;
    /// Deletes the data with this hash. Call this if the data can be read but has turned out to be wrong.
    void Forget(const String& hash);

protected:
    /// Reads the data from the file of an entry. If this fails, removes the entry and throws.
    Ref<Object> LoadData(const Ref<FileCacheEntry>& entry, const TypeInfo& type);
    /// Writes `data` to a new file. Also deletes the least recently used of the older files, until at most `keep` of
    /// them are left. This limit counts the files of all login servers together.
    void SaveData(const String& hash, const Object& data, int32_t keep);

private:
    Ref<FileCacheEntry> Write(const String& hash, const String& json) const;
    /// Removes an entry and deletes its file.
    void Remove(const Ref<FileCacheEntry>& entry);
    void SaveIndex() const;
    void LoadIndex();
    void DeleteOldVersions();
    void DeleteUnlisted();
    void DeleteFile(const String& name) const;
    String Path(const String& name) const;

    const char* _name;  // also the name of its log
    const char* _dataFileNameFormat;
    const char* _indexFileName;
    String _folder;
    String _loginServer;
    int32_t _clientVersion;
    Ref<FileCacheIndex> _index;
};

}
