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

/// The files of this program. They are in two folders: one for data, and one for a cache that may be cleared at any
/// time. All paths must start with one of these folders. A path that leads outside throws `ArgumentException`. If an
/// operation fails, it throws an `IOException`.
class IFiles : public Interface {
public:
    virtual String DataFolder() const = 0;
    virtual String CacheFolder() const = 0;

    virtual bool Exists(const String& path) const = 0;
    virtual int64_t Size(const String& path) const = 0;
    /// Returns the whole content.
    virtual std::string Read(const String& path) const = 0;
    /// Replaces the whole file. If the program or the machine stops meanwhile, the file has either the old or the new
    /// content. Creates missing folders.
    virtual void Write(const String& path, std::string_view data) = 0;
    virtual void Append(const String& path, std::string_view data) = 0;
    /// Deletes a file. Does nothing if the file doesn't exist.
    virtual void Delete(const String& path) = 0;
    /// Returns the sorted names of the files in a folder, or an empty list if the folder doesn't exist.
    virtual List<String> FilesIn(const String& folder) const = 0;
};

/// Returns the path of a file in a folder. Throws `ArgumentException` if `name` isn't a plain file name. For example,
/// "../x" would lead out of the folder. So the function is safe for names from outside the program.
String JoinPath(const String& folder, std::string_view name);

/// Opens the files in these two folders. The paths must be absolute. Missing folders are created, and only this user
/// can access them.
Ref<IFiles> OpenFiles(const String& dataFolder, const String& cacheFolder);
/// Opens the files in the user's standard folders for data and caches. If the environment variable VANTREL_HOME is set,
/// uses two folders in that folder instead. Throws `UnauthorizedAccessException` if root uses the folder of another
/// user.
Ref<IFiles> OpenUserFiles();

}
