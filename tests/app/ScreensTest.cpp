#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

TEST(ScreensTest, ANewPlayerGetsIntoTheGame) {
    ScreenPlayer player;
    player.Start();
    player.AwaitScene(SceneId::IntroLoading);
    player.Await([&] { return player.Shows("Intro/Buttons/NewGame"); });
    player.TakePicture("Intro");
    player.Tap("Intro/Buttons/NewGame");
    player.AwaitScene(SceneId::Main);
    player.Await([] { return AppModel::IsActive(); });
    EXPECT_NE(player.server.Get("log").find("base.linux.zip"), std::string::npos);  // what must be there before play
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

TEST(ScreensTest, WithoutTheNetworkThePlayerCanTryAgainToLoadTheGame) {
    const auto clock = New<SteppedClock>();
    const Using usingClock(clock);
    ScreenPlayer player;
    const auto await = [&](const std::function<bool()>& isSo) {
        player.Await([&] {
            clock->AdvanceMilliseconds(50);
            return isSo();
        });
    };
    player.server.Post("faults", R"([{"Method": "bundles.*", "Refuse": true, "Count": 0}])");
    player.Start();
    await([&] { return player.Shows("Box/Buttons/0"); });
    player.server.Post("faults", "[]");
    player.Tap("Box/Buttons/0");
    await([&] { return player.Shows("Intro/Buttons/NewGame"); });
}

}
}
