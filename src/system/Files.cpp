#include "system/Files.h"

#include <dirent.h>
#include <pwd.h>
#include <sys/stat.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <vector>

#include "system/FileAccess.h"
#include "system/OpenFile.h"

namespace vantrel {

namespace {

/// Creates the folder if it is missing. Returns its path without links and "..".
String OpenFolder(const String& path) {
    if (!path.StartsWith("/")) throw IOException(path + " isn't an absolute path");
    MakeFolder(path.TrimEnd("/"));
    return std::filesystem::weakly_canonical(path.CStr()).string();
}

class FolderFiles : public Implements<Object, IFiles> {
public:
    FolderFiles(const String& data, const String& cache) : _data(OpenFolder(data)), _cache(OpenFolder(cache)) {}

    String DataFolder() const override { return _data; }
    String CacheFolder() const override { return _cache; }

    bool Exists(const String& path) const override {
        struct stat status;
        return stat(Checked(path), &status) == 0 && S_ISREG(status.st_mode);
    }
    int64_t Size(const String& path) const override {
        struct stat status;
        if (stat(Checked(path), &status) != 0) ThrowFileError("read", path);
        return status.st_size;
    }
    std::string Read(const String& path) const override {
        Checked(path);
        return ReadFile(path);
    }

    void Write(const String& path, std::string_view data) override {
        Checked(path);
        MakeFolder(path.Substring(0, path.LastIndexOf("/")));
        // The cache may be cleared at any time, so there is no need to wait for the disk.
        WriteFile(path, data, IsBelow(_cache, path) ? Keeping::Replace : Keeping::ReplaceForGood);
    }

    void Append(const String& path, std::string_view data) override {
        Checked(path);
        MakeFolder(path.Substring(0, path.LastIndexOf("/")));
        const OpenFile file(path, O_WRONLY | O_CREAT | O_APPEND, "write");
        const off_t before = lseek(file.Number, 0, SEEK_END);
        if (file.Write(data)) return;
        // Usually, the disk is full. Remove the part that was written, so that the file doesn't end with half an entry.
        // Then restore `errno`, because the exception must contain the reason why Write() failed.
        const int error = errno;
        if (before < 0 || ftruncate(file.Number, before) != 0) errno = error;
        errno = error;
        ThrowFileError("write", path);
    }

    void Delete(const String& path) override {
        if (unlink(Checked(path)) != 0 && errno != ENOENT) ThrowFileError("delete", path);
    }

    List<String> FilesIn(const String& folder) const override {
        auto names = List<String>::New();
        const std::unique_ptr<DIR, int (*)(DIR*)> open(opendir(Checked(folder)), &closedir);
        if (!open) {
            if (errno == ENOENT) return names;
            ThrowFileError("read", folder);
        }
        while (const auto* entry = readdir(open.get())) {
            struct stat status;
            if (fstatat(dirfd(open.get()), entry->d_name, &status, 0) == 0 && S_ISREG(status.st_mode))
                names.Add(entry->d_name);
        }
        std::sort(names.Span().begin(), names.Span().end());
        return names;
    }

private:
    static bool IsBelow(const String& folder, const String& path) {
        return path.StartsWith(folder) && (path.Size() == folder.Size() || path[folder.Size()] == '/');
    }
    const char* Checked(const String& path) const {
        const auto text = path.View();
        const bool up = text.ends_with("/..") || text.find("/../") != text.npos;
        if (up || text.find('\0') != text.npos || !(IsBelow(_data, path) || IsBelow(_cache, path)))
            throw ArgumentException("A path leads out of the program's folders");
        return path.CStr();
    }

    const String _data, _cache;
};

/// Returns the game's folder in one of the user's standard folders, for example "/home/ann/.local/share/vantrel". The
/// user can choose another standard folder with the environment variable `variable`, such as XDG_DATA_HOME. The default
/// is `belowHome` in the user's home folder.
String UserFolder(const char* variable, const char* belowHome) {
    // Ignore a relative path, because it would depend on where the game was started.
    if (const char* folder = std::getenv(variable); folder && folder[0] == '/') return String(folder) + "/vantrel";
    const char* home = std::getenv("HOME");
    if (!home || home[0] != '/') {
        const auto* user = getpwuid(getuid());
        home = user ? user->pw_dir : nullptr;
    }
    if (!home) throw IOException("The user has no home folder");
    return String::Concat({home, belowHome, "/vantrel"});
}

/// Throws if the program runs as root and the folder belongs to another user. This user couldn't open the files of root
/// later. If the folder doesn't exist yet, the owner of the nearest folder above it counts.
void CheckOwner(const String& folder) {
    std::filesystem::path existing(folder.CStr());
    struct stat status = {};
    while (stat(existing.c_str(), &status) != 0 && existing.has_relative_path()) existing = existing.parent_path();
    if (geteuid() == 0 && status.st_uid != 0) throw UnauthorizedAccessException("Start the game without sudo.");
}

}

String JoinPath(const String& folder, std::string_view name) {
    if (name.empty() || name == "." || name == ".." || name.find('/') != name.npos || name.find('\0') != name.npos)
        throw ArgumentException("A file name leads out of its folder");
    return String::Concat({folder, "/", name});
}

Ref<IFiles> OpenFiles(const String& dataFolder, const String& cacheFolder) {
    return New<FolderFiles>(dataFolder, cacheFolder);
}

Ref<IFiles> OpenUserFiles() {
    const char* home = std::getenv("VANTREL_HOME");
    const bool isGiven = home && *home;
    const auto data = isGiven ? String(home) + "/data" : UserFolder("XDG_DATA_HOME", "/.local/share");
    CheckOwner(data);
    return OpenFiles(data, isGiven ? String(home) + "/cache" : UserFolder("XDG_CACHE_HOME", "/.cache"));
}

}
