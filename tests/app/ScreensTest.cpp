#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"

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

}
}
