#pragma once

#include <filesystem>

#include "system/Files.h"
#include "system/Preferences.h"
#include "system/System.h"

namespace vantrel {

/// Gives a test an empty folder for files and preferences. Deletes the folder at the test's end. If the test program is
/// ended earlier, the next one deletes the folder.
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
