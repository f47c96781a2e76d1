#pragma once

#include <string>

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

/// Where templates and assets lie: a folder of the program's own data, or a content bundle. For any thread.
///
/// Paths come from templates and the server. They go down from the top, with '/' between names: `CheckResourcePath`
/// throws `ArgumentException` for all others, as those with "..".
class IResourceFolder : public Interface {
public:
    virtual bool Exists(const String& path) const = 0;
    virtual std::string Read(const String& path) const = 0;
    /// The names of the files in a folder, sorted; none for a missing folder.
    virtual List<String> FilesIn(const String& folder) const = 0;
};

void CheckResourcePath(const String& path);

/// "data/Resources", or what stands there for it; see `ProjectConfiguration` on VANTREL_DATA.
Ref<IResourceFolder> OpenDataFolder(const String& name);

}
