#include "system/Preferences.h"

#include <sys/file.h>

#include "support/TestFolder.h"
#include "system/Clock.h"
#include "system/OpenFile.h"
#include "system/System.h"

namespace vantrel {
namespace {

class PreferencesTest : public testing::Test {
protected:
    const TestFolder folder;
    const String path = folder.Path() + "/data/other";
};

TEST_F(PreferencesTest, KeepsEveryKindOfValue) {
    const String text = "a\tb\\t\nc=\\";
    {
        const auto preferences = OpenPreferences(path);
        preferences->SetString(text, text);
        preferences->SetString("absent", nullptr);
        preferences->SetFloat("float", 0.1f);
        preferences->SetInt("int", INT32_MIN);
        preferences->SetInt("changed", 1);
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
    EXPECT_FALSE(OpenPreferences(path)->Contains("a"));
    preferences = nullptr;
    preferences = OpenPreferences(path);
    EXPECT_TRUE(preferences->Contains("a"));
    preferences->DeleteAll();
    preferences->Save();
    EXPECT_FALSE(OpenPreferences(path)->Contains("a"));
}

TEST_F(PreferencesTest, KeepsWhatAnotherProgramHasSavedMeanwhile) {
    const auto one = OpenPreferences(path), other = OpenPreferences(path);
    one->SetInt("both", 1);
    one->SetInt("gone", 1);
    one->Save();
    other->SetInt("own", 3);
    other->SetInt("both", 2);
    other->Save();
    EXPECT_EQ(other->GetInt("gone"), 1);
    other->Delete("gone");
    other->Save();
    one->SetInt("more", 4);
    one->Update([&] { one->SetInt("both", one->GetInt("both") + 10); });
    const auto stored = OpenPreferences(path);
    EXPECT_EQ(stored->GetInt("own"), 3);
    EXPECT_EQ(stored->GetInt("more"), 4);
    EXPECT_EQ(stored->GetInt("both"), 12);
    EXPECT_FALSE(stored->Contains("gone"));
}

TEST_F(PreferencesTest, SetsADamagedFileAside) {
    const std::string_view damaged = "ia\t1\ngarbage\nib\tx\nic\t3";
    folder.Files->Write(path, damaged);
    const std::string aside = std::string(path) + ".damaged";
    std::filesystem::create_directory(aside);  // so nothing can be written there
    const auto preferences = OpenPreferences(path);
    EXPECT_EQ(preferences->GetInt("a"), 1);
    EXPECT_FALSE(preferences->Contains("b"));
    EXPECT_EQ(preferences->GetInt("c"), 3);
    preferences->SetInt("c", 4);
    EXPECT_THROW(preferences->Save(), IOException);
    EXPECT_EQ(folder.Files->Read(path), damaged);
    std::filesystem::remove(aside);
    preferences->Save();
    EXPECT_EQ(folder.Files->Read(aside), damaged);
    EXPECT_EQ(OpenPreferences(path)->GetInt("c"), 4);
}

TEST_F(PreferencesTest, WaitsLongOnlyOnceForAProgramThatHasStopped) {
    const auto preferences = OpenPreferences(path);
    preferences->SetInt("a", 0);
    preferences->Save();
    const OpenFile lock(path + ".lock", O_RDWR, "lock");
    ASSERT_EQ(flock(lock.Number, LOCK_EX), 0);
    const auto start = System::Clock().Elapsed();
    for (int i = 1; i < 15; ++i) {
        preferences->SetInt("a", i);
        preferences->Save();
    }
    EXPECT_LT(System::Clock().Elapsed() - start, TimeSpan::FromSeconds(30));
    EXPECT_EQ(OpenPreferences(path)->GetInt("a"), 14);
}

TEST_F(PreferencesTest, ClearsAwayWhatAKilledProgramHasLeft) {
    const String unfinished = path + ".AbCdE1", other = path + ".damaged";
    folder.Files->Write(unfinished, "ia\t1");
    folder.Files->Write(other, "ia\t1");
    OpenPreferences(path);
    EXPECT_FALSE(folder.Files->Exists(unfinished));
    EXPECT_TRUE(folder.Files->Exists(other));
}

}
}
