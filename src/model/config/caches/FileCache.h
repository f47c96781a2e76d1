#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// A record from a server that is stored in a compressed file.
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

/// Stores large records of the login servers in files, which an index file lists. Each login server gets only its own
/// records back, because another server could have sent a false record with an equal hash. If a file can't be read, it
/// is deleted, and the next login downloads the record again. Failed writes are only logged. The class isn't
/// thread-safe.
class FileCache {
public:
    /// Opens the cache for a login server, given by its name. `dataFileNameFormat` has "{0}" for the time of writing.
    /// Deletes files that the index doesn't list, and files of older builds.
    FileCache(String loginServer, const char* name, const char* dataFileNameFormat, const char* indexFileName);

    /// Returns the entries of this login server.
    List<Ref<FileCacheEntry>> Items() const;
    /// Deletes a record that can be read but has turned out to be wrong.
    void Forget(const String& hash);

protected:
    /// Reads the record of an entry. If that fails, it removes the entry and throws.
    Ref<Object> LoadData(const Ref<FileCacheEntry>& entry, const TypeInfo& type);
    /// Writes a record to a new file. Then deletes the older records that were used least recently, until only `keep`
    /// of them are left. The records of all login servers count together.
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
