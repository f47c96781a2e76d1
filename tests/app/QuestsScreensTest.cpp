#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

TEST(QuestsScreensTest, ThePlayerFollowsHisQuestsAndClaimsTheirRewards) {
    ScreenPlayer player;
    player.Enter();
    player.Await([&] { return player.Shows("Navigation/Quests/Ways/Events"); });
    player.TakePicture("MainQuests");
    player.Tap("Navigation/Quests/Ways/Quests");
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

TEST(QuestsScreensTest, QuestsOfTheDayAreStartedAndClaimed) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::DailyQuestsForm);
    player.Await([&] { return player.Shows("DailyQuestsForm/Window/Content/Quests/2"); });
    player.TakePicture("DailyQuests");
    player.Tap("Content/Quests/1/Head/Claim");
    player.Await([&] { return !player.Shows("Content/Quests/2"); });
    player.Tap("Content/Tabs/Alliance");
    player.Await([&] { return player.Shows("Content/Quests/0/Head/Start"); });
    player.Tap("Content/Quests/0/Head/Start");
    player.Await([&] { return player.Shows("Content/Quests/0/Head/Boost"); });
    player.TakePicture("AllianceQuests");

    AppViewModel::Forms()->Open(FormType::PeriodicQuestsForm);
    player.Await([&] { return player.Shows("PeriodicQuestsForm/Window/Content/Quests/1"); });
    player.TakePicture("PeriodicQuests");
    player.Tap("PeriodicQuestsForm/Window/Content/Quests/0/Head/Actions/Claim");
    player.Await([&] { return player.Shows("PeriodicQuestsForm/Window/Content/Quests/1/Head/Done"); });
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
