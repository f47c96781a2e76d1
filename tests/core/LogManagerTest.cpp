/*
 * Tests the text of log records, the exception and stack that come with errors, and the switches
 * of the log manager. The fixture subscribes to `LogAdded` and collects the records in `records`,
 * which the tests compare with the expected text. The switches and the current frame are global,
 * so the fixture restores them at the end.
 */
#include "core/LogManager.h"

#include "core/CoreFixture.h"
#include "core/TimeCore.h"
#include "support/SteppedClock.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {
// The name stands in brackets in the records and is also the key for
// `LogManager::Disable("AppView")`.
static constinit Logger Log("AppView");

namespace {

// Must keep a stack frame of its own, because the test expects its name as the first entry below
// "Logged".
[[gnu::noinline]] void LogFromHere(const ExceptionRef& e) {
    Log.Error("with", e);
    Log.Warn("plain");
    Log.WarnFormat("{0}", "formatted");
    asm volatile("");  // Prevents a tail call, which would remove this function from the stack.
}

class LogManagerTest : public CoreFixture {
protected:
    LogManagerTest() { EngineConsoleLogger::LogAdded().Subscribe(_note); }
    ~LogManagerTest() override {
        EngineConsoleLogger::LogAdded().Unsubscribe(_note);
        LogManager::Enable();
        EngineFrame::Begin({});
    }
    std::vector<std::string> records;

private:
    const Action<const String&> _note = [this](const String& record) { records.emplace_back(record.View()); };
};

TEST_F(LogManagerTest, RecordsTellTimeThreadFrameAndName) {
    const Using clock(New<SteppedClock>());
    const auto now = System::Clock().Now();
    // The seconds are fixed text, so the stepped clock has to stand at a full minute here.
    char time[16];
    std::snprintf(time, sizeof time, "%02d:%02d:00.000", now.Hour(), now.Minute());
    EngineFrame::Begin({.Number = 1520});
    Log.Info("one\ntwo");
    int number = 0;
    // Only the main thread's record has the frame number, so the second record lacks "f.1520". The
    // join makes `number` and the record ready before they are read.
    std::thread([&] {
        number = CurrentThreadNumber();
        Log.Info("other");
    }).join();
    ASSERT_EQ(records.size(), 2u);
    EXPECT_EQ(records[0], std::string(time) + " (" + std::to_string(CurrentThreadNumber()) +
                              ", f.1520) - [AppView]\none\ntwo\n");
    EXPECT_EQ(records[1], std::string(time) + " (" + std::to_string(number) + ") - [AppView]\nother\n");
}

TEST_F(LogManagerTest, ErrorsComeWithAnExceptionAndTheStack) {
    ExceptionRef last;
    const Action<const String&, const ExceptionRef&> keep = [&](const String&, const ExceptionRef& e) { last = e; };
    EngineConsoleLogger::ErrorAdded().Subscribe(keep);
    Log.Error("first\r\nsecond");
    EXPECT_EQ(errors.at(0), "first\r\nsecond");
    // An error without an exception gets one, with the first line of the text as its message.
    EXPECT_EQ(last->Message(), "first");
    const auto thrown = ExceptionRef::Of(FormatException("bad"));
    LogFromHere(thrown);
    EXPECT_EQ(last, thrown);
    EngineConsoleLogger::ErrorAdded().Unsubscribe(keep);

    EXPECT_THAT(records.at(1), testing::HasSubstr("with\n\nSystem.FormatException: bad\n"));
    // Record 0 is the direct error above. Records 1 to 3 come from the three calls in
    // `LogFromHere`.
    for (size_t i = 1; i < 4; ++i)
        EXPECT_THAT(records.at(i), testing::HasSubstr("\n\nLogged\n  at vantrel::(anonymous namespace)::LogFromHere"));
}

TEST_F(LogManagerTest, SwitchesWorkForAllAndForOne) {
    LogManager::Disable();
    Log.Error("no");
    LogManager::Enable();
    LogManager::Disable("AppView");
    Log.Error("no");
    LogManager::GetLogger("Other").Info("yes");
    LogManager::Enable("AppView");
    // Gives no record even while the logger is on, so two records remain: "yes" and "again".
    Log.Debug("never");
    Log.Info("again");
    ASSERT_EQ(records.size(), 2u);
    EXPECT_THAT(records[0], testing::EndsWith("[Other]\nyes\n"));
    EXPECT_THAT(records[1], testing::EndsWith("[AppView]\nagain\n"));
}

}
}
