#include "extras/core/ViewModelEvent.h"

#include "base/Exception.h"
#include "core/CoreFixture.h"

namespace vantrel {
namespace {

using ViewModelEventTest = CoreFixture;

TEST_F(ViewModelEventTest, EventsOfTheSameFrameAreDeliveredOnceAndInGroups) {
    const ViewModelEvent<int32_t> event("Opened");
    std::string heard;
    event.SubscribeAfter([&](int32_t n) { heard += "c" + std::to_string(n); });
    event.Subscribe([&](int32_t) { throw Exception("screen"); });
    event.SubscribeBefore([&](int32_t n) { heard += "a" + std::to_string(n); });
    for (const int32_t n : {1, 2, 1}) event.Enqueue(n);
    ViewModelEventQueue::Current().Dispatch(TimeSpan::FromSeconds(10));
    EXPECT_EQ(heard, "a2c2a1c1");
}

}
}
