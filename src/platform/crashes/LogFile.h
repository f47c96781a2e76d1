#pragma once

#include <mutex>
#include <string_view>

#include "base/String.h"
#include "system/OpenFile.h"

namespace vantrel {

/// The file "log.txt", which contains the latest messages of a game. It has 1 MB at most. If something can't be
/// written, for example because the disk is full, it is missing in the file.
class LogFile {
public:
    /// Creates the file in this folder. Its first line is always `title`. Keeps the files of the last two games as
    /// "log-1.txt" and "log-2.txt". Throws an `IOException` if the file can't be created.
    LogFile(const String& folder, const String& title);

    /// Can be called from any thread.
    void Write(std::string_view text) const;
    /// The file itself, for signal handlers and other processes. They can't call LogFile::Write(), because it locks a
    /// mutex and allocates memory.
    const OpenFile& File() const noexcept { return _file; }

private:
    void RemoveOlderHalf(size_t size) const;

    mutable std::mutex _lock;
    const String _title;
    const OpenFile _file;
};

}
