/*
 * Checks that events and their receivers can be used from several threads at once. An event
 * doesn't own its receivers, so one can lose its last reference while a raise is about to call it
 * or is calling it. The first two tests use many threads and count what is left, and the last one
 * follows the exact order of release on a single thread.
 */
#include <thread>

#include "core/EventNoExcept.h"

namespace vantrel {
namespace {

// Counts the receivers that exist. It must return to zero, or one was leaked or released twice.
std::atomic<int> alive;

class Receiver : public Object {
public:
    Receiver() { ++alive; }
    ~Receiver() override {
        // A receiver must not be destroyed in the middle of its own counted work on another
        // thread.
        EXPECT_EQ(_running, 0);
        _intact = 0;  // If another thread still reads this member, the thread sanitizer reports it.
        --alive;
    }
    void OnRaised(std::atomic<Receiver*>* last) {
        ++_running;
        EXPECT_EQ(_intact, 1);
        // A method may keep its own object alive, even if nothing else refers to it.
        const Ref held(this);
        // Comes before the lines that can drop the last reference, because the destructor expects
        // zero.
        --_running;
        // Leaves a counted reference to this receiver in `last` and takes over the one that was
        // there. Adopt then releases it, so a receiver can also die inside the call of another.
        if (last) Ref<Receiver>::Adopt(last->exchange(Ref(held).Detach()));
    }

private:
    std::atomic<int> _running = 0;
    int _intact = 1;
};

TEST(EventThreads, ReceiversMayGoWhileTheyAreCalled) {
    const EventNoExcept<std::atomic<Receiver*>*> event("event");
    std::atomic<Receiver*> last = nullptr;
    std::atomic<bool> done = false;
    std::vector<std::thread> raisers, owners;
    // The first raiser passes null and the other two share `last`, so both ways through OnRaised
    // run.
    for (int i = 0; i < 3; ++i)
        raisers.emplace_back([&, i] {
            while (!done) event.Dispatch(i ? &last : nullptr);
        });
    for (int i = 0; i < 3; ++i)
        owners.emplace_back([&] {
            for (int round = 0; round < 3000; ++round) {
                auto receiver = New<Receiver>();
                const Action<std::atomic<Receiver*>*> action(receiver, &Receiver::OnRaised);
                event.Subscribe(action);
                if (round % 4 == 0) std::this_thread::yield();
                // From here the receiver lives only through calls in progress and `last`. On even
                // rounds nobody unsubscribes it, and it still has to go.
                receiver = nullptr;
                if (round % 2) event.Unsubscribe(action);
            }
        });
    // The raisers must keep running until the owners finish, and only then does the flag stop
    // them.
    for (auto& owner : owners) owner.join();
    done = true;
    for (auto& raiser : raisers) raiser.join();
    // Releases the reference left by the last call. Before the joins, a raiser could still put in
    // another.
    Ref<Receiver>::Adopt(last.exchange(nullptr));
    EXPECT_EQ(alive, 0);
}

TEST(EventThreads, SubscribingLosesNobody) {
    const EventNoExcept<> event("event");
    std::atomic<int> calls = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            // Four threads add 250 handlers each. If two changes overwrote each other, fewer than
            // 1000 calls would be counted.
            for (int n = 0; n < 250; ++n) event.Subscribe([&] { ++calls; });
        });
    for (auto& thread : threads) thread.join();
    event.Dispatch();
    EXPECT_EQ(calls, 1000);
}

/// Releases itself or another receiver when it is called.
class Closing : public Object {
public:
    explicit Closing(std::string* calls) : _calls(calls) {}
    ~Closing() override { *_calls += '~'; }
    void OnRaised() {
        *_calls += 'c';
        // Takes the reference out of the member and drops it at the end of the method, after "d"
        // is noted.
        const auto keep = std::move(next);
        *_calls += 'd';
    }
    Ref<Closing> next;

private:
    std::string* _calls;
};

TEST(EventThreads, OnOneThreadAReceiverLivesJustAsLongAsItsOwnCall) {
    // Declared first, so it outlives the receivers, whose destructors still write to it.
    std::string calls;
    const EventNoExcept<> event("event");
    auto first = New<Closing>(&calls);
    first->next = New<Closing>(&calls);
    event.Subscribe({first, &Closing::OnRaised});
    event.Subscribe({first->next, &Closing::OnRaised});
    event.Dispatch();  // The first receiver releases the second one before its turn.
    EXPECT_EQ(calls, "cd~");

    calls.clear();
    // The receiver now keeps itself alive until its own call breaks the ring. It goes right after
    // "d", and the raise after that finds nobody.
    first->next = first;
    first = nullptr;
    event.Dispatch();
    EXPECT_EQ(calls, "cd~");
    event.Dispatch();
    EXPECT_EQ(calls, "cd~");
}

}
}
