/*
 * Writes logs into a temporary folder and checks what survives. Each new log moves the earlier
 * ones up by a number, and a log that grows too large loses its middle or its older part but keeps
 * its title line.
 */
#include "platform/crashes/LogFile.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include "support/TestFolder.h"
#include "system/FileAccess.h"

namespace vantrel {
namespace {

TEST(LogFileTest, KeepsTheLastGamesAndTheLatestMessages) {
    const TestFolder folder;
    const auto read = [&](const char* name) { return ReadFile(JoinPath(folder.Path(), name)); };
    for (const char* game : {"first", "second", "third"}) LogFile(folder.Path(), "Game").Write(game);
    // This fourth log makes "third" number 1 and "second" number 2.
    const LogFile log(folder.Path(), "Game");
    EXPECT_EQ(read("log-1.txt"), "Game\nthird");
    EXPECT_EQ(read("log-2.txt"), "Game\nsecond");

    const std::string message(1000, 'm');
    // These are 5000 times 1001 bytes, about 5 MB, far above the limit checked below.
    for (int i = 0; i < 5000; ++i) log.Write(message + "\n");
    log.Write("latest\n");
    const auto text = read("log.txt");
    EXPECT_THAT(text, testing::StartsWith("Game\n" + message + "\n"));
    EXPECT_THAT(text, testing::EndsWith(message + "\nlatest\n"));
    EXPECT_GT(text.size(), 400'000u);
    log.Write(std::string(5'000'000, 'x'));
    struct stat status;
    ASSERT_EQ(fstat(log.File().Number, &status), 0);
    EXPECT_LT(status.st_size, 1'000'000);
    EXPECT_EQ(status.st_mode & 0777, 0600u);

    // Another process can make the file larger.
    log.File().Write(std::string(2'000'000, 'x') + "\nserver\n");
    log.Write("client\n");
    // The overlong line is gone as a whole, so what remains starts at the beginning of a line.
    EXPECT_EQ(read("log.txt"), "Game\nserver\nclient\n");
}

}
}
