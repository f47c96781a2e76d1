#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/Exception.h"
#include "base/List.h"
#include "base/Ref.h"

namespace vantrel {

class FileNotFoundException : public IOException {
public:
    using IOException::IOException;
    VANTREL_EXCEPTION("System.IO.FileNotFoundException")
};
class DiskFullException : public IOException {
public:
    using IOException::IOException;
    VANTREL_EXCEPTION("System.IO.DiskFullException")
};
class UnauthorizedAccessException : public IOException {
public:
    using IOException::IOException;
    VANTREL_EXCEPTION("System.UnauthorizedAccessException")
};

/// The program's own files, in two folders: one for data that stays, one that may be emptied at any time. Paths start
/// with one of the two; one that leads out of them throws `ArgumentException`. What fails throws an `IOException`.
class IFiles : public Interface {
public:
    virtual String DataFolder() const = 0;
    virtual String CacheFolder() const = 0;

    virtual bool Exists(const String& path) const = 0;
    virtual int64_t Size(const String& path) const = 0;
    /// All bytes.
    virtual std::string Read(const String& path) const = 0;
    /// Replaces the file as a whole: whatever happens meanwhile, the old or the new content stands there. Makes missing
    /// folders.
    virtual void Write(const String& path, std::string_view data) = 0;
    virtual void Append(const String& path, std::string_view data) = 0;
    /// Deleting what isn't there is no failure.
    virtual void Delete(const String& path) = 0;
    /// The names of the files in a folder, sorted; none for a missing folder.
    virtual List<String> FilesIn(const String& folder) const = 0;
};

/// Joins a folder and a name that may come from outside: a name that isn't that of one file in the folder throws
/// `ArgumentException`.
String JoinPath(const String& folder, std::string_view name);

/// Files in these two folders, given as absolute paths. They are made if missing, for this user only.
Ref<IFiles> OpenFiles(const String& dataFolder, const String& cacheFolder);
/// In the user's own folders for data and for caches, or both below the folder that VANTREL_HOME names.
Ref<IFiles> OpenUserFiles();

}
