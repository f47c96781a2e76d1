#pragma once

#include <filesystem>

#include "system/Files.h"
#include "system/Preferences.h"
#include "system/System.h"

namespace vantrel {

/// Empty files and preferences for a test, in a folder of its own that goes with it.
class TestFolder {
    const std::filesystem::path _path;

public:
    TestFolder();
    ~TestFolder();

    String Path() const { return _path.string(); }
    const Ref<IFiles> Files = OpenFiles(Path() + "/data", Path() + "/cache");
    const Ref<IPreferences> Preferences = OpenPreferences(Files->DataFolder() + "/preferences");

private:
    const Using<IFiles> _usingFiles{Files};
    const Using<IPreferences> _usingPreferences{Preferences};
};

}
