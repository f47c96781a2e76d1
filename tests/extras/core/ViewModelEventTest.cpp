/*
 * Checks how events of view models are queued and delivered. `Enqueue` only records an event; the
 * next engine frame delivers it, unless another thread is holding the player's state, in which
 * case it waits for a later frame.
 */
#include "extras/core/ViewModelEvent.h"

#include <latch>
#include <thread>

#include "base/Exception.h"
#include "engine/Engine.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

struct ViewModelEventTest : PlayerFixture {
    ~ViewModelEventTest() override { Engine::Reset(); }
};

TEST_F(ViewModelEventTest, EventsOfTheSameFrameAreDeliveredOnceAndInGroups) {
    const ViewModelEvent<int32_t> event("Opened");
    std::string heard;
    event.SubscribeAfter([&](int32_t n) { heard += "c" + std::to_string(n); });
    event.Subscribe([&](int32_t) { throw Exception("screen"); });
    event.SubscribeBefore([&](int32_t n) { heard += "a" + std::to_string(n); });
    // The repeated 1 is delivered once, in its later place after 2. For each number the "before"
    // handler runs first and the "after" handler last, although they subscribed in another order
    // and the one between them throws.
    for (const int32_t n : {1, 2, 1}) event.Enqueue(n);
    Engine::Frame();
    EXPECT_EQ(heard, "a2c2a1c1");
}

TEST_F(ViewModelEventTest, EventsWaitWhileAnotherThreadUsesThePlayersState) {
    SignIn(R"({"Revision":1})");
    const ViewModelEvent<> event("Opened");
    std::string heard;
    event.Subscribe([&] { heard += AppModel::TryEditUser() ? "free " : "locked "; });
    event.Enqueue();
    std::latch hasState(1), isDone(1);
    std::thread other([&] {
        const auto user = AppModel::EditUser();
        hasState.count_down();
        isDone.wait();
    });
    // The frame must not start until the other thread really holds the state.
    hasState.wait();
    Engine::Frame();
    isDone.count_down();
    // Joining guarantees that `user` is gone and the state is free before the next frame.
    other.join();
    EXPECT_EQ(heard, "");
    Engine::Frame();
    EXPECT_EQ(heard, "free ");
}

}
}
