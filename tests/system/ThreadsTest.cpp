/*
 * Checks that pool work runs concurrently, that uncaught exceptions reach the failure handler, and
 * that threads can be joined. Events force the interleavings that matter, so a pool with too few
 * threads would hang a test instead of failing an expectation.
 */
#include "system/Threads.h"

#include "base/Exception.h"
#include "system/Monitor.h"
#include "system/System.h"
#include "system/Thread.h"
#include "system/WaitEvent.h"

namespace vantrel {
namespace {

TEST(Threads, RunWorkWhileOtherWorkIsBlocked) {
    constexpr int Count = 20;
    WaitEvent release;
    std::atomic<int> blocked = 0;
    WaitEvent allBlocked, ended[Count];
    for (auto& end : ended)
        System::Threads().Run([&] {
            // The last of the 20 to arrive sets this, which takes 20 threads at once because the
            // others are still blocked.
            if (++blocked == Count) allBlocked.Set();
            release.Wait();
            end.Set();
        });
    allBlocked.Wait();
    release.Set();
    for (auto& end : ended) end.Wait();
}

TEST(Threads, WorkDoesntWaitForTheWorkThatAddedIt) {
    for (int i = 0; i < 100; ++i) {
        WaitEvent added[3], ended;
        System::Threads().Run([&] {
            for (auto& event : added) System::Threads().Run([&] { event.Set(); });
            // The outer work holds its thread until all three inner ones have run. It would wait
            // forever if they were queued behind it.
            for (auto& event : added) event.Wait();
            ended.Set();
        });
        ended.Wait();
    }
}

TEST(Threads, FailuresAreToldAndTheThreadGoesOn) {
    std::mutex mutex;
    std::vector<std::string> failures;
    SetThreadFailureHandler([&](const ExceptionRef& failure) {
        const std::lock_guard lock(mutex);
        failures.push_back(failure->Message().CStr());
    });
    New<Thread>("fails", [] { throw FormatException("own thread"); })->Join();
    WaitEvent done;
    // The failure is reported only after `done` is set, so the loop below waits for it.
    System::Threads().Run([&] {
        struct AtEnd {
            WaitEvent& event;
            // Runs while the exception unwinds, before the pool can catch it.
            ~AtEnd() { event.Set(); }
        } atEnd{done};
        throw std::runtime_error("pool");
    });
    done.Wait();
    for (;;) {
        // The lock is released on each pass, so the handler can get in to add its message.
        const std::lock_guard lock(mutex);
        if (failures.size() == 2) break;
    }
    // The handler refers to the locals above, so it is removed before they go.
    SetThreadFailureHandler(nullptr);
    EXPECT_THAT(failures, testing::ElementsAre("own thread", "std::runtime_error: pool"));
}

TEST(Thread, KnowsItselfAndCannotJoinItself) {
    Ref<Thread> thread;
    WaitEvent known;
    bool current = false, threw = false;
    thread = New<Thread>("a name longer than the system takes", [&] {
        // Until this is set, the variable `thread` may not have been assigned yet.
        known.Wait();
        current = thread->IsCurrent();
        try {
            thread->Join();
        } catch (const InvalidOperationException&) {
            threw = true;
        }
    });
    known.Set();
    thread->Join();
    EXPECT_TRUE(current && threw);
    EXPECT_FALSE(thread->IsCurrent());
}

/// The system reuses the id of a finished thread.
TEST(Thread, CanWaitForOneThatHasEnded) {
    auto before = New<Thread>("first", [] {});
    for (int i = 0; i < 100; ++i) {
        before->Join();
        std::atomic<bool> isOver = false;
        // The copy of `before` keeps the ended thread's object alive. If the new thread has been
        // given the same id, Join must not mistake the old thread for the caller.
        const auto next = New<Thread>("next", [&, before] {
            before->Join();
            isOver = true;
        });
        next->Join();
        ASSERT_TRUE(isOver);
        before = next;
    }
}

}
}
