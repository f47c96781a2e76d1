#pragma once

#include <string>
#include <string_view>

#include "base/String.h"

namespace vantrel {

// These functions read and write files at any path, also preferences and keys. All throw the exceptions of `Files.h`.

std::string ReadFile(const String& path);

/// What `WriteFile` does if the file exists.
enum class Keeping : uint8_t {
    Replace,
    ReplaceForGood,  // replaces it, and returns once the new content is on the disk
    KeepExisting,    // keeps it and writes nothing
};
/// Writes a temporary file and moves it to `path`, so that the file is always complete. Only this user can read it.
void WriteFile(const String& path, std::string_view data, Keeping keeping);

/// Deletes what programs that were killed have left of writing this file.
void DeleteUnfinished(const String& path);

/// Makes a folder and those above it, for this user only.
void MakeFolder(const String& path);

/// By `errno`, about a file known by its name: the folders may tell who the user is.
[[noreturn]] void ThrowFileError(const char* action, const String& path);

}
