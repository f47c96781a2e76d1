#include "system/FileAccess.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <memory>

#include "system/Files.h"
#include "system/OpenFile.h"

namespace vantrel {

void ThrowFileError(const char* action, const String& path) {
    const int error = errno;
    const auto fileName = path.Substring(path.LastIndexOf("/") + 1);
    const auto message = String::Concat({"Unable to ", action, " ", fileName, ": ", std::strerror(error)});
    switch (error) {
    case ENOENT:
    case ENOTDIR:
        throw FileNotFoundException(message);
    case ENOSPC:
    case EDQUOT:
        throw DiskFullException(message);
    case EACCES:
    case EPERM:
    case EROFS:
        throw UnauthorizedAccessException(message);
    default:
        throw IOException(message);
    }
}

/// Returns the whole content of a file. Throws if it can't be read.
std::string ReadFile(const String& path) {
    const OpenFile file(path, O_RDONLY, "read");
    std::string data;
    struct stat status;
    // Reserve memory for the whole file, so that the first read() usually loads all of it. The second read() then
    // returns 0, which means the end of the file.
    if (fstat(file.Number, &status) == 0) data.reserve(static_cast<size_t>(status.st_size) + 1);
    for (;;) {
        const size_t before = data.size();
        data.resize(data.capacity() > before ? data.capacity() : before + 4096);
        const ssize_t count = read(file.Number, data.data() + before, data.size() - before);
        if (count < 0 && errno != EINTR) ThrowFileError("read", path);
        data.resize(before + static_cast<size_t>(std::max<ssize_t>(count, 0)));
        if (count == 0) return data;
    }
}

/// Writes the data to a temporary file and returns the path of this file. The temporary file is in the folder of
/// `path`, because the caller moves it to `path`, and a file can only be moved within one file system. Its name has a
/// random end, so threads and programs that write at the same time use different files. If `waitForDisk` is true, waits
/// until the data is on the disk.
static std::string WriteAside(const String& path, std::string_view data, bool waitForDisk) {
    std::string aside = std::string(path) + ".XXXXXX";  // mkostemp() replaces the X
    const int number = mkostemp(aside.data(), O_CLOEXEC);
    if (number < 0) ThrowFileError("write", path);
    const OpenFile file(number);
    if (file.Write(data) && (!waitForDisk || fsync(number) == 0)) return aside;
    const int error = errno;
    unlink(aside.c_str());
    errno = error;
    ThrowFileError("write", path);
}

void WriteFile(const String& path, std::string_view data, Keeping keeping) {
    const auto aside = WriteAside(path, data, /*waitForDisk=*/keeping == Keeping::ReplaceForGood);
    if (rename(aside.c_str(), path.CStr()) != 0) {
        const int error = errno;
        unlink(aside.c_str());
        errno = error;
        ThrowFileError("write", path);
    }
    if (keeping == Keeping::Replace) return;
    // Also wait until the folder is on the disk, because it contains the name of the file. Ignore a failure, because
    // some file systems can't do this.
    const OpenFile folder(
        open(path.Substring(0, path.LastIndexOf("/") + 1).CStr(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    fsync(folder.Number);
}

/// WriteFile() gives its temporary files the name of the file, followed by a dot and six characters.
void DeleteUnfinished(const String& path) {
    const auto place = static_cast<size_t>(path.LastIndexOf("/") + 1);
    const auto folder = path.Substring(0, static_cast<int32_t>(place));
    const std::string start = std::string(path.View().substr(place)) + ".";
    const std::unique_ptr<DIR, int (*)(DIR*)> open(opendir(folder.CStr()), &closedir);
    if (!open) return;
    while (const auto* entry = readdir(open.get())) {
        const std::string_view name = entry->d_name;
        constexpr size_t EndSize = 6;
        if (name.starts_with(start) && name.size() == start.size() + EndSize)
            unlinkat(dirfd(open.get()), entry->d_name, 0);
    }
}

void MakeFolder(const String& path) {
    const std::string text(path);
    for (size_t end = text.find('/', 1);; end = text.find('/', end + 1)) {
        const auto folder = text.substr(0, end);
        if (mkdir(folder.c_str(), 0700) != 0 && errno != EEXIST) ThrowFileError("make the folder", path);
        if (end == std::string::npos) return;
    }
}

}
