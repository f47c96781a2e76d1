/*
 * Writes preferences through one object and reads them back through another on the same path, so
 * the checks cover the file and not just memory. Changes reach the file on Save or when the last
 * reference goes. The later tests prepare damaged or leftover files by hand before opening.
 */
#include "system/Preferences.h"

#include "support/TestFolder.h"

namespace vantrel {
namespace {

class PreferencesTest : public testing::Test {
protected:
    const TestFolder folder;
    const String path = folder.Path() + "/data/other";
};

TEST_F(PreferencesTest, KeepsEveryKindOfValue) {
    // Used as both key and value. Tabs and newlines also divide the file's own entries, so they
    // have to survive being stored inside one.
    const String text = "a\tb\\t\nc=\\";
    {
        const auto preferences = OpenPreferences(path);
        preferences->SetString(text, text);
        // A null string is still an entry, so Contains finds it after loading.
        preferences->SetString("absent", nullptr);
        preferences->SetFloat("float", 0.1f);
        preferences->SetInt("int", INT32_MIN);
        preferences->SetInt("changed", 1);
        // A key has one value of one type: the float replaces the integer.
        preferences->SetFloat("changed", 2.5f);
        preferences->SetInt("deleted", 1);
        preferences->Delete("deleted");
        preferences->Save();
    }
    const auto preferences = OpenPreferences(path);
    EXPECT_EQ(preferences->GetString(text), text);
    EXPECT_TRUE(preferences->Contains("absent"));
    EXPECT_EQ(preferences->GetFloat("float"), 0.1f);
    EXPECT_EQ(preferences->GetInt("int"), INT32_MIN);
    EXPECT_EQ(preferences->GetFloat("changed"), 2.5f);
    EXPECT_FALSE(preferences->Contains("deleted"));
    // Missing values, and values of another type, return the default.
    EXPECT_EQ(preferences->GetString("missing"), "");
    EXPECT_EQ(preferences->GetInt("float"), 0);
    EXPECT_EQ(preferences->GetFloat("int"), 0);
    EXPECT_EQ(std::filesystem::status(path.CStr()).permissions(), std::filesystem::perms(0600));
}

TEST_F(PreferencesTest, SavesAtTheEndAndNotBefore) {
    auto preferences = OpenPreferences(path);
    preferences->SetInt("a", 1);
    // A second object reads the file, which the unsaved change has not reached.
    EXPECT_FALSE(OpenPreferences(path)->Contains("a"));
    preferences = nullptr;
    preferences = OpenPreferences(path);
    EXPECT_TRUE(preferences->Contains("a"));
    preferences->DeleteAll();
    preferences->Save();
    EXPECT_FALSE(OpenPreferences(path)->Contains("a"));
}

TEST_F(PreferencesTest, SetsADamagedFileAside) {
    // The second line has no tab and the third has no number, so both are skipped while a and c
    // still load.
    const std::string_view damaged = "ia\t1\ngarbage\nib\tx\nic\t3";
    folder.Files->Write(path, damaged);
    const std::string aside = std::string(path) + ".damaged";
    std::filesystem::create_directory(aside);  // so nothing can be written there
    const auto preferences = OpenPreferences(path);
    EXPECT_EQ(preferences->GetInt("a"), 1);
    EXPECT_FALSE(preferences->Contains("b"));
    EXPECT_EQ(preferences->GetInt("c"), 3);
    preferences->SetInt("c", 4);
    // The damaged original must be kept aside before it is replaced. As that fails here, Save
    // throws and leaves the file as it was.
    EXPECT_THROW(preferences->Save(), IOException);
    EXPECT_EQ(folder.Files->Read(path), damaged);
    std::filesystem::remove(aside);
    // The failed save did not lose the change to c, so trying again is enough.
    preferences->Save();
    EXPECT_EQ(folder.Files->Read(aside), damaged);
    EXPECT_EQ(OpenPreferences(path)->GetInt("c"), 4);
}

TEST_F(PreferencesTest, ClearsAwayWhatAKilledProgramHasLeft) {
    // Both names begin with the path, but opening may remove just the unfinished save, not the
    // damaged file kept aside.
    const String unfinished = path + ".AbCdE1", other = path + ".damaged";
    folder.Files->Write(unfinished, "ia\t1");
    folder.Files->Write(other, "ia\t1");
    OpenPreferences(path);
    EXPECT_FALSE(folder.Files->Exists(unfinished));
    EXPECT_TRUE(folder.Files->Exists(other));
}

}
}
