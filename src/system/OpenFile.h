#pragma once

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <string_view>

#include "system/FileAccess.h"

namespace vantrel {

/// Closes a file descriptor at the end of the block.
class OpenFile {
public:
    explicit OpenFile(int number) noexcept : Number(number) {}
    OpenFile(const String& path, int flags, const char* action) : Number(open(path.CStr(), flags | O_CLOEXEC, 0600)) {
        if (Number < 0) ThrowFileError(action, path);
    }
    ~OpenFile() { close(Number); }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    /// Writes all data. Returns false and sets `errno` if this fails.
    bool Write(std::string_view data) const noexcept {
        while (!data.empty()) {
            const ssize_t count = write(Number, data.data(), data.size());
            if (count < 0 && errno != EINTR) return false;
            if (count > 0) data.remove_prefix(static_cast<size_t>(count));
        }
        return true;
    }

    const int Number;
};

}
