#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"

namespace vantrel {
namespace {

TEST(AllianceScreensTest, ThePlayerLeavesHisAllianceForOneOfHisOwn) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Alliance");
    player.Await([&] { return player.Shows("Pages/Alliance/Content/Info/Buttons/Members"); });
    player.TakePicture("Embassy");
    player.Tap("EmbassyForm/Tabs/Alliances");
    player.Await([&] { return player.Shows("Pages/Rating/Content/Alliances/List/0"); });
    player.TakePicture("EmbassyAlliances");
    player.Tap("EmbassyForm/Tabs/Requests");
    player.Await([&] { return player.Shows("Pages/Reinforcement/Content/Requests/List/0"); });
    player.TakePicture("HelpRequests");
    player.Tap("EmbassyForm/Tabs/Construction");
    player.Await([&] { return player.Shows("Pages/Construction/Content/List/0"); });
    player.TakePicture("HelpRequestsConstruction");
    player.Tap("EmbassyForm/Tabs/Alliance");
    player.Await([&] { return player.Shows("Pages/Alliance/Content/Info/Buttons/Members"); });

    player.Tap("Pages/Alliance/Content/Info/Buttons/Members");
    player.Await([&] { return player.Shows("Pages/Members/Content/List/0"); });
    player.TakePicture("AllianceMembers");
    player.Tap("Pages/Members/Content/List/1/Rank/Leave");
    player.Await([&] { return player.Shows("AlertPopup/Box/First"); });
    player.Tap("AlertPopup/Box/First");
    player.Await([&] { return player.Shows("Pages/Members/Content/List/1") && !player.Shows("Pages/Members/Content/List/2"); });
    player.Tap("AllianceMembersForm/Header/Back");
    player.Await([&] { return player.Shows("EmbassyForm/Tabs/Create"); });
    player.Tap("EmbassyForm/Tabs/Create");
    player.Await([&] { return player.Shows("Pages/Create/Content/Create/Create"); });
    player.TakePicture("AllianceCreation");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
