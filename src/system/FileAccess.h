#pragma once

#include <string>
#include <string_view>

#include "base/String.h"

namespace vantrel {

// What files, preferences and keys are read and written with, at any path. All throw the exceptions of `Files.h`.

std::string ReadFile(const String& path);

enum class Keeping : uint8_t {
    Replace,         // whatever stood there
    ReplaceForGood,  // and wait until the disk has it
    KeepExisting,    // what stands there already stays
};
/// Written aside and put in place as a whole, readable by this user only.
void WriteFile(const String& path, std::string_view data, Keeping keeping);

/// Deletes what programs that were killed have left of writing this file.
void DeleteUnfinished(const String& path);

/// Makes a folder and those above it, for this user only.
void MakeFolder(const String& path);

/// By `errno`, about a file known by its name: the folders may tell who the user is.
[[noreturn]] void ThrowFileError(const char* action, const String& path);

}
