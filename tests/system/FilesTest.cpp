/*
 * Checks the file layer on a real temporary folder: reading and writing, staying inside its
 * folders, ownership, and what is left after failures. The failures are real ones of the system,
 * caused by a size limit, special devices and a changed owner. Only a folder that can't be synced
 * is simulated, by a replacement of `fsync` that `canSyncFolders` controls. Limits, signals, the
 * environment and that flag belong to the whole process, so the tests set them back.
 */
#include "system/Files.h"

#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdio>

#include "support/TestFolder.h"

static bool canSyncFolders = true;

/// Replaces the function of the C library in this program.
extern "C" int fsync(int file) {
    struct stat status;
    // Calls the kernel directly, because a call of `fsync` would end up here again. Files are
    // synced even while the flag is off; only folders fail.
    if (canSyncFolders || fstat(file, &status) != 0 || !S_ISDIR(status.st_mode))
        return static_cast<int>(syscall(SYS_fsync, file));
    errno = EINVAL;
    return -1;
}

namespace vantrel {
namespace {

class FilesTest : public testing::Test {
protected:
    std::filesystem::perms Permissions(const String& path) {
        return std::filesystem::status(path.CStr()).permissions();
    }

    // Must stay the first member. It puts its files in place for `System::Files()`, and `data` is
    // then read from them.
    const TestFolder folder;
    IFiles& files = System::Files();
    const String data = files.DataFolder();
};

TEST_F(FilesTest, WritesReadsAppendsListsAndDeletes) {
    const String path = data + "/logs/logs.dat";
    EXPECT_FALSE(files.Exists(path));
    EXPECT_THROW(files.Read(path), FileNotFoundException);
    // A missing folder counts as empty. The first `Append` below creates it.
    EXPECT_EQ(files.FilesIn(data + "/logs").Count(), 0);
    files.Append(path, "one\n");
    files.Append(path, std::string(10'000, 'x'));
    EXPECT_EQ(files.Size(path), 10'004);
    EXPECT_EQ(files.Read(path), "one\n" + std::string(10'000, 'x'));
    // A zero byte and a byte that isn't valid UTF-8 must both survive.
    files.Write(path, std::string("\0\xff", 2));
    EXPECT_EQ(files.Read(path), std::string("\0\xff", 2));
    files.Write(data + "/logs/a", "");
    EXPECT_EQ(files.Read(data + "/logs/a"), "");
    EXPECT_EQ(String::Join(",", files.FilesIn(data + "/logs")), "a,logs.dat");
    EXPECT_EQ(Permissions(path), std::filesystem::perms(0600));
    EXPECT_EQ(Permissions(data), std::filesystem::perms(0700));
    files.Delete(path);
    // Deleting a missing file is no error.
    files.Delete(path);
    EXPECT_FALSE(files.Exists(path));
}

TEST_F(FilesTest, StaysInItsFolders) {
    // `data + "x/escaped"` begins with the same characters as the data folder but lies beside it,
    // so comparing the start of the text isn't enough. The last path contains a zero byte, where
    // the C library would end it.
    for (const String& path : {data + "/../escaped", data + "/..", folder.Path() + "/escaped", data + "x/escaped",
                               String("escaped"), data + "/a/../../../escaped", data + std::string_view("/a\0b", 4)}) {
        EXPECT_THROW(files.Write(path, "x"), ArgumentException) << path.CStr();
        EXPECT_THROW(files.Read(path), ArgumentException) << path.CStr();
        EXPECT_THROW(files.Delete(path), ArgumentException) << path.CStr();
    }
    // A name must be a single part of a path. "..b" below is an ordinary name, though it begins
    // with two dots.
    for (const std::string_view name : {"", ".", "..", "../x", "a/b", "/etc/passwd"})
        EXPECT_THROW(JoinPath(data, name), ArgumentException) << name;
    EXPECT_EQ(JoinPath("/a", "..b"), "/a/..b");
}

TEST_F(FilesTest, OpensFoldersThroughOthers) {
    // The dots are resolved and the slashes at the end dropped, so later paths can be compared
    // with the short form.
    const auto other = OpenFiles(data + "/../other//", folder.Path() + "/cache");
    EXPECT_EQ(other->DataFolder(), folder.Path() + "/other");
    other->Write(other->DataFolder() + "/file", "x");
    EXPECT_EQ(other->Read(folder.Path() + "/other/file"), "x");
    EXPECT_THROW(OpenFiles("other/data", "other/cache"), IOException);
}

/// The player couldn't open files that root has created.
TEST_F(FilesTest, RootCantUseTheFolderOfAnotherUser) {
    if (geteuid() != 0) GTEST_SKIP() << "Only root can test this";
    setenv("VANTREL_HOME", (data + "/new/folder").CStr(), 1);
    // The nearest folder that exists now belongs to another user. The refusal must come before any
    // folder is created, as the check of "/new" shows.
    ASSERT_EQ(chown(data.CStr(), 1234, 1234), 0);
    EXPECT_THROW(OpenUserFiles(), UnauthorizedAccessException);
    EXPECT_FALSE(std::filesystem::exists((data + "/new").CStr()));
    ASSERT_EQ(chown(data.CStr(), 0, 0), 0);
    EXPECT_EQ(OpenUserFiles()->DataFolder(), data + "/new/folder/data");
    unsetenv("VANTREL_HOME");
}

TEST_F(FilesTest, AFullDiskLeavesTheOldContent) {
    const String path = data + "/file";
    files.Write(path, "old");
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // A write beyond the limit also sends SIGXFSZ, which would end the test program.
    const auto ignored = std::signal(SIGXFSZ, SIG_IGN);
    // Lowers only the soft limit, because a process without special rights couldn't raise the hard
    // one again.
    const rlimit small = {1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    // The first 1000 of these 5000 bytes still fit, so a write can fail halfway. Neither a part of
    // them nor a temporary file may remain.
    const std::string large(5000, 'x');
    EXPECT_THROW(files.Write(path, large), IOException);
    EXPECT_THROW(files.Append(path, large), IOException);
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, ignored);
    EXPECT_EQ(files.Read(path), "old");
    EXPECT_EQ(files.FilesIn(data).Count(), 1);
}

/// USB sticks and network shares can't sync a folder.
TEST_F(FilesTest, NeedsNoSyncedFolders) {
    canSyncFolders = false;
    files.Write(data + "/file", "first");
    files.Write(data + "/file", "second");
    canSyncFolders = true;
    EXPECT_EQ(files.Read(data + "/file"), "second");
    EXPECT_EQ(files.FilesIn(data).Count(), 1);
}

TEST_F(FilesTest, TellsAFullDiskFromOtherFailures) {
    // `/dev/null` isn't a folder, so nothing can be below it.
    EXPECT_THROW(OpenFiles("/dev/null/data", "/dev/null/cache"), FileNotFoundException);
    // Each write to `/dev/full` fails as on a full disk. The link lies in the data folder, so its
    // path is accepted.
    std::filesystem::create_symlink("/dev/full", (data + "/full").CStr());
    EXPECT_THROW(files.Append(data + "/full", "x"), DiskFullException);
}

}
}
