#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

TEST(QuestsScreensTest, ThePlayerFollowsHisQuestsAndClaimsTheirRewards) {
    ScreenPlayer player;
    player.Enter();
    player.Await("Navigation/Quests/Ways/Events");
    player.TakePicture("MainQuests");
    player.Tap("Navigation/Quests/Ways/Quests");
    player.Await("Recommended/Quest/Progress/Boost");
    player.TakePicture("Quests");
    player.Tap("Groups/0/Quests/0/Head/Claim");
    player.AwaitGone("Groups/0/Quests/0");

    player.Tap("Recommended/Quest/Head/Title");
    player.Await("QuestInfoForm/Window/Content/Go");
    player.TakePicture("QuestInfo");
    player.Await([&] { return player.server.Get("log").find("CloseQuests") != std::string::npos; });
    player.Tap("QuestInfoForm/Window/Content/Go");
    player.AwaitGone("QuestInfoForm");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

TEST(QuestsScreensTest, QuestsOfTheDayAreStartedAndClaimed) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::DailyQuestsForm);
    player.Await("DailyQuestsForm/Window/Content/Quests/2");
    player.TakePicture("DailyQuests");
    player.Tap("Content/Quests/1/Head/Claim");
    player.AwaitGone("Content/Quests/2");
    player.Tap("Content/Tabs/Alliance");
    player.Tap("Content/Quests/0/Head/Start");
    player.Await("Content/Quests/0/Head/Boost");
    player.TakePicture("AllianceQuests");

    AppViewModel::Forms()->Open(FormType::PeriodicQuestsForm);
    player.Await("PeriodicQuestsForm/Window/Content/Quests/1");
    player.TakePicture("PeriodicQuests");
    player.Tap("PeriodicQuestsForm/Window/Content/Quests/0/Head/Actions/Claim");
    player.Await("PeriodicQuestsForm/Window/Content/Quests/1/Head/Done");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
