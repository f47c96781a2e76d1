#pragma once

#include <string>

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

/// A folder with templates and assets. It is a folder of the program or a content bundle. Thread-safe.
///
/// Paths start at this folder and use '/'. They can come from templates or from the server, so they are checked.
/// `CheckResourcePath` throws `ArgumentException` for invalid paths, for example paths with "..".
class IResourceFolder : public Interface {
public:
    virtual bool Exists(const String& path) const = 0;
    virtual std::string Read(const String& path) const = 0;
    /// Returns the names of the files in a folder, sorted. Returns an empty list if the folder doesn't exist.
    virtual List<String> FilesIn(const String& folder) const = 0;
};

void CheckResourcePath(const String& path);

/// Opens a folder inside "data". The environment variable VANTREL_DATA can replace "data" by another folder.
Ref<IResourceFolder> OpenDataFolder(const String& name);

}
