#pragma once

#include <string>
#include <string_view>

#include "base/String.h"

namespace vantrel {

// Functions for files at any path, also for preferences and keys. All throw the exceptions of `Files.h`.

std::string ReadFile(const String& path);

/// The behaviour of `WriteFile` if the file already exists.
enum class Keeping : uint8_t {
    Replace,
    ReplaceForGood,  // replaces it, and returns once the new content is on the disk
};
/// Writes a temporary file and moves it to `path`, so that the file is always complete. Only this user can read it.
/// `Keeping::ReplaceForGood` also waits until the new content is on the disk, so that a power failure can't lose it.
/// Throws if the data can't be written.
void WriteFile(const String& path, std::string_view data, Keeping keeping);

/// Deletes temporary files of WriteFile(). They remain if a program is killed while it writes the file `path`.
void DeleteUnfinished(const String& path);

/// Creates a folder and its parent folders. Only this user can access them.
void MakeFolder(const String& path);

/// Throws the exception for `errno`. The message contains only the name of the file, because the path may contain the
/// name of the user.
[[noreturn]] void ThrowFileError(const char* action, const String& path);

}
