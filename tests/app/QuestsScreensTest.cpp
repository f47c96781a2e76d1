#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

TEST(QuestsScreensTest, ThePlayerFollowsHisQuestsAndClaimsTheirRewards) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await([&] { return player.Shows("Recommended/Quest/Progress/Boost"); });
    player.TakePicture("Quests");
    player.Tap("Groups/0/Quests/0/Head/Claim");
    player.Await([&] { return !player.Shows("Groups/0/Quests/0"); });

    player.Tap("Recommended/Quest/Head/Title");
    player.Await([&] { return player.Shows("QuestInfoForm/Window/Content/Go"); });
    player.TakePicture("QuestInfo");
    player.Await([&] { return player.server.Get("log").find("CloseQuests") != std::string::npos; });
    player.Tap("QuestInfoForm/Window/Content/Go");
    player.Await([&] { return !player.Shows("QuestInfoForm"); });
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
