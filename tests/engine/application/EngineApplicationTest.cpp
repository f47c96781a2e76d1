#include "base/Register.h"
#include "engine/EngineFixture.h"
#include "engine/application/EngineApplication.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {
namespace {

/// A clock that doesn't wait. If a thread wants to wait for a time, the clock advances to this time immediately.
class HastyClock : public SteppedClock {
    void Wait(std::condition_variable&, std::unique_lock<std::mutex>&, TimeSpan until) override {
        Advance(until - Elapsed());
    }
};

/// Quits in the tenth frame. The fifth frame takes a second.
class Visitor : public Component {
    VANTREL_OBJECT(Visitor)
    void EachFrame() override {
        times.push_back(System::Clock().TickCount());
        if (times.size() == 5) static_cast<SteppedClock&>(System::Clock()).AdvanceMilliseconds(1000);
        if (times.size() == 10) EngineApplication::Quit();
    }
    std::vector<int32_t> times;
};
VANTREL_TYPE(Visitor, Component)

TEST_F(EngineFixture, MakesFramesAtItsRateUntilItQuits) {
    const Using<SteppedClock> usingHasty(New<HastyClock>());
    const auto visitor = SceneNode::Create("Visitor")->Add<Visitor>();
    int quits = 0;
    const Action<> onQuit([&] { ++quits; });
    EngineApplication::Quitting().Subscribe(onQuit);
    EngineApplication::SetFrameRate(50);
    EngineApplication::Run();
    EngineApplication::Quitting().Unsubscribe(onQuit);
    EXPECT_EQ(quits, 1);
    ASSERT_EQ(visitor->times.size(), 10u);
    // After the long frame, the next frames don't come faster to catch up.
    for (size_t i = 1; i < 10; ++i) EXPECT_EQ(visitor->times[i] - visitor->times[i - 1], i == 5 ? 1000 : 20) << i;
}

TEST_F(EngineFixture, MakesFewerFramesForWhoOnlyLooksOn) {
    const Using<SteppedClock> usingHasty(New<HastyClock>());
    EngineApplication::SetFrameRate(50);
    const auto length = [] {
        EngineApplication::WaitForFrame();
        const auto start = System::Clock().Elapsed();
        EngineApplication::WaitForFrame();
        return (System::Clock().Elapsed() - start).TotalMilliseconds();
    };
    EngineApplication::ReportInput();
    EXPECT_EQ(length(), 20);
    static_cast<SteppedClock&>(System::Clock()).AdvanceMilliseconds(5000);
    EXPECT_EQ(length(), 40);
    EngineApplication::ReportInput();
    length();
    EXPECT_EQ(length(), 20);
}

}
}
