#include "support/TestFolder.h"

#include <cstdlib>

namespace vantrel {

namespace {

std::string MakeFolder() {
    std::string path = std::filesystem::temp_directory_path() / "vantrel-test-XXXXXX";
    if (!mkdtemp(path.data())) throw IOException("No folder for a test");
    return path;
}

}

TestFolder::TestFolder() : _path(MakeFolder()) {}

TestFolder::~TestFolder() { std::filesystem::remove_all(_path); }

}
