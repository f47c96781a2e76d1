#pragma once

#include <string_view>

#include "base/String.h"
#include "system/OpenFile.h"

namespace vantrel {

/// The file "log.txt", which contains the latest messages of a game. It has 1 MB at most. If something can't be
/// written, for example because the disk is full, it is missing in the file.
class LogFile {
public:
    /// Creates the file in this folder. Keeps the files of the last two games as "log-1.txt" and "log-2.txt". Throws an
    /// `IOException` if the file can't be created.
    explicit LogFile(const String& folder);

    void Write(std::string_view text) const;
    /// The file itself, for signal handlers. They can't call LogFile::Write(), because it allocates memory.
    const OpenFile& File() const noexcept { return _file; }

private:
    void RemoveOlderHalf() const;

    const OpenFile _file;
};

}
