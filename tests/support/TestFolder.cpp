#include "support/TestFolder.h"

#include <signal.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>

namespace vantrel {

namespace {

/// The folders of a test program begin with this and the number of its process.
constexpr std::string_view NameStart = "vantrel-test-";

/// Deletes the folders of test programs that were ended before they could do it.
void DeleteAbandoned(const std::filesystem::path& parent) {
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator(parent, ignored)) {
        const auto name = entry.path().filename().string();
        if (!name.starts_with(NameStart)) continue;
        char* end = nullptr;
        const auto process = static_cast<pid_t>(std::strtol(&name[NameStart.size()], &end, 10));
        if (*end == '-' && process > 0 && kill(process, 0) != 0 && errno == ESRCH)
            std::filesystem::remove_all(entry, ignored);
    }
}

std::string MakeFolder() {
    const auto parent = std::filesystem::temp_directory_path();
    [[maybe_unused]] static const bool isClean = (DeleteAbandoned(parent), true);
    std::string path = parent / (std::string(NameStart) + std::to_string(getpid()) + "-XXXXXX");
    if (!mkdtemp(path.data())) throw IOException("No folder for a test");
    return path;
}

}

TestFolder::TestFolder() : _path(MakeFolder()) {}

TestFolder::~TestFolder() { std::filesystem::remove_all(_path); }

}
