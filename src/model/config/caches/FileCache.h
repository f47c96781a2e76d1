#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// A record that a server sent, kept in a compressed file under the server's hash of it.
class FileCacheEntry : public Object {
    VANTREL_OBJECT(FileCacheEntry)
    String FileName;
    String Hash;
    int32_t ClientVersion = 0;  // of the build that wrote it
    DateTime CreationTime;
    DateTime LastAccessTime;
};

class FileCacheIndex : public Object {
    VANTREL_OBJECT(FileCacheIndex)
    List<Ref<FileCacheEntry>> Items;
};

/// Large records on the device, listed in an index file. What can't be read goes, so that the next login asks the
/// server anew; what can't be written is logged, and the login goes on. For one thread at a time.
class FileCache {
public:
    /// "{0}" in the name of the data files stands for the time of writing. Files that the index doesn't list, and those
    /// of older builds, are removed.
    FileCache(const char* name, const char* dataFileNameFormat, const char* indexFileName);

    const List<Ref<FileCacheEntry>>& Items() const noexcept { return _index->Items; }
    /// It can be read, but it isn't what it should be.
    void Forget(const String& hash);

protected:
    /// The record of an entry, read anew. One that can't be read is removed, and the failure goes to the caller.
    Ref<Object> LoadData(const Ref<FileCacheEntry>& entry, const TypeInfo& type);
    /// Writes a record to a file of its own; once that stands, only the `keep` entries used last stay beside it.
    void SaveData(const String& hash, const Object& data, int32_t keep);

private:
    Ref<FileCacheEntry> Write(const String& hash, const String& json) const;
    /// Takes an entry out, with its file.
    void Remove(const Ref<FileCacheEntry>& entry);
    void SaveIndex() const;
    void LoadIndex();
    void DeleteOldVersions();
    void DeleteUnlisted();
    void DeleteFile(const String& name) const;
    String Path(const String& name) const;

    const char* _name;  // of its log
    const char* _dataFileNameFormat;
    const char* _indexFileName;
    String _folder;
    int32_t _clientVersion;
    Ref<FileCacheIndex> _index;
};

}
