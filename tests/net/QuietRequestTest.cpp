#include "net/QuietRequest.h"

#include "net/CmdFixture.h"

namespace vantrel {
namespace {

class QuietRequestTest : public CmdFixture {
protected:
    /// Simulates this number of seconds. There is always something to request, and the answer arrives at once. Returns
    /// the number of requests.
    size_t Tick(int seconds, bool isRefused) {
        const auto before = web->sent.size();
        for (; seconds > 0; --seconds) {
            const auto cmd = New<StepsCmd>();
            cmd->isFault = isRefused;
            if (request->Send(cmd)) {
                threads->RunAll();
                web->Answer(200);
            }
            clock->AdvanceMilliseconds(1000);
        }
        return web->sent.size() - before;
    }

    Ref<QuietRequest> request = New<QuietRequest>();
};

TEST_F(QuietRequestTest, WaitsLongerAfterEachRefusal) {
    EXPECT_EQ(Tick(600, true), 6u);  // after 0, 10, 30, 70, 150 and 310 seconds
    EXPECT_EQ(Tick(3600 * 24, true), 135u);  // The longest pause is 640 seconds.
    Tick(640, false);
    EXPECT_EQ(Tick(5, false), 5u);
    EXPECT_EQ(Tick(30, true), 2u);  // After a success, the pauses are short again.

    request = New<QuietRequest>(TimeSpan(0, 1, 0));
    EXPECT_EQ(Tick(600, false), 10u);
    // With this option, a refused request counts as not sent.
    request = New<QuietRequest>(TimeSpan(0, 5, 0), QuietRequest::ShortPause);
    EXPECT_EQ(Tick(10, true), 1u);
    EXPECT_EQ(Tick(600, false), 2u);
}

TEST_F(QuietRequestTest, SendsOneAtATime) {
    int over = 0;
    EXPECT_TRUE(request->Send(New<StepsCmd>(), [&] { ++over; }));
    threads->RunAll();
    EXPECT_TRUE(request->IsRunning());
    EXPECT_EQ(Tick(60, false), 0u);
    web->Answer(200);
    EXPECT_EQ(over, 1);
    EXPECT_EQ(Tick(1, false), 1u);
}

}
}
