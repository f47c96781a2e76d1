#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

TEST(TournamentScreensTest, ThePlayerFollowsATournamentAndTakesWhatAnotherBrought) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::TournamentSelectorForm);
    player.Await([&] { return player.Shows("TournamentSelectorForm/Window/Content/Tournaments/1"); });
    player.TakePicture("Events");
    player.Tap("TournamentSelectorForm/Window/Content/Tournaments/1/Name");
    player.Await([&] { return player.Shows("TournamentForm/Pages/Info/Content/Running/Ways/1"); });
    player.TakePicture("Tournament");
    player.Tap("TournamentForm/Tabs/Players");
    player.Await([&] { return player.Shows("TournamentForm/Pages/Players/Content/Rating/1"); });
    player.TakePicture("TournamentRating");

    player.Tap("TournamentForm/Header/Back");
    player.Await([&] { return player.Shows("TournamentSelectorForm/Window/Content/Tournaments/0"); });
    player.Tap("TournamentSelectorForm/Window/Content/Tournaments/0/Name");
    player.Await([&] { return player.Shows("TournamentForm/Pages/Info/Content/End/Completed/Rewards/0"); });
    player.Tap("TournamentForm/Pages/Info/Content/End/Completed/Rewards/0/1/Select");
    player.TakePicture("TournamentEnd");
    player.Tap("TournamentForm/Pages/Info/Content/End/Completed/Claim");
    player.Await([&] { return player.server.Get("log").find("CloseQuest") != std::string::npos && !player.Shows("TournamentForm"); });
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

TEST(TournamentScreensTest, RatingsShowTheBestAndThePlayerHimself) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::RatingsForm);
    player.Await([&] { return player.Shows("RatingsForm/Pages/Players/Content/Rating/3"); });
    player.TakePicture("Ratings");
    player.Tap("RatingsForm/Tabs/Alliances");
    player.Await([&] { return player.Shows("RatingsForm/Pages/Alliances/Content/Rating/List/0"); });
    player.TakePicture("AllianceRatings");
    player.Tap("RatingsForm/Tabs/Players");
    player.Tap("RatingsForm/Pages/Players/Content/Mine");
    player.Await([&] { return player.Shows("OwnRatingForm/Window/Content/Ratings/3"); });
    player.TakePicture("OwnRating");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
