#include "platform/crashes/LogFile.h"

#include <cstdio>
#include <string>

#include "system/Files.h"

namespace vantrel {

/// The size in bytes at which the older half of the file is removed. The file can still grow by the call stack of a
/// crash then, and must stay below 1 MB.
static constexpr size_t FullSize = 900'000;

/// Renames the files of the last two games, and returns the path for the new one.
static String MakeRoom(const String& folder) {
    const auto newest = JoinPath(folder, "log.txt");
    const auto older = JoinPath(folder, "log-1.txt");
    std::rename(older.CStr(), JoinPath(folder, "log-2.txt").CStr());
    std::rename(newest.CStr(), older.CStr());
    return newest;
}

LogFile::LogFile(const String& folder, const String& title)
    : _title(title + "\n"), _file(MakeRoom(folder), O_RDWR | O_CREAT | O_TRUNC | O_APPEND, "write") {
    _file.Write(_title.View());
}

void LogFile::Write(std::string_view text) const {
    text = text.substr(0, FullSize / 2);
    const std::lock_guard lock(_lock);
    const auto size = static_cast<size_t>(lseek(_file.Number, 0, SEEK_END));
    if (size + text.size() > FullSize) RemoveOlderHalf(size);
    _file.Write(text);
}

/// Keeps only the end of the file. `size` is the current size of the file. It can be larger than `FullSize`, because
/// other processes write to the file too.
void LogFile::RemoveOlderHalf(size_t size) const {
    std::string newer(FullSize / 2, '\0');
    const ssize_t count = pread(_file.Number, newer.data(), newer.size(), static_cast<off_t>(size - newer.size()));
    newer.resize(count > 0 ? static_cast<size_t>(count) : 0);
    newer.erase(0, newer.find('\n') + 1);  // the first line may be incomplete
    if (ftruncate(_file.Number, 0) == 0) _file.Write((_title + newer).View());
}

}
