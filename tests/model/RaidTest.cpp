/*
 * Checks when a raid story offers its next step, when the daily limit of new locations is reached,
 * and which targets the map finds in an area. The fixture signs in one player, and the tests
 * overwrite that player's raw data in place before they ask the model.
 */
#include "model/map/MapManager.h"
#include "model/map/MapRect.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/UserRaidData.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// There is one story with three steps. The last step needs level 8.
class RaidTest : public PlayerFixture {
protected:
    RaidTest() {
        Configure(
            R"("SceneObjectTypes":[],
               "RaidLocationStoryTypes":[
                   {"StoryId":2,
                    "Steps":[{"StepId":1,"StartLevel":6},{"StepId":2,"StartLevel":6},{"StepId":3,"StartLevel":8}]}],
               "MaxNewLocationsPerRefresh":3)");
        SignIn(
            R"({"NormalizationTime":1772323200000,
                "RaidData":{
                    "LastRefreshTime":1772323200000,"TodayAddedLocations":3,"StoryData":{"StoryInfoById":{"2":{}}},
                    "Locations":[{"Id":1,"StoryInfo":{"StoryId":2}}]}})");
    }

    static bool HasStory(int32_t wonLevel, int32_t completedStep, int32_t stepOnMap = 0) {
        const auto user = AppModel::EditUser();
        auto& data = *user.RawGameData()->RaidData;
        // All three values are set at each call, so nothing is left over from the call before.
        data.MaxWonLevel = wonLevel;
        data.StoryData->StoryInfoById[2]->CompletedStep = completedStep;
        data.Locations[0]->StoryInfo->StepId = stepOnMap;
        return user.Raids().GetCurrentStory() != nullptr;
    }
};

TEST_F(RaidTest, StoriesGoOnStepByStep) {
    // A step is open up to one level above the highest one won. Step 1 needs level 6, so 4 is too
    // low and 5 is enough. Step 3 needs level 8, so it opens at 7.
    EXPECT_FALSE(HasStory(4, 0));
    EXPECT_TRUE(HasStory(5, 0));
    EXPECT_TRUE(HasStory(5, 1));
    EXPECT_FALSE(HasStory(5, 1, 2));  // This step is already on the map.
    EXPECT_FALSE(HasStory(5, 2));
    EXPECT_TRUE(HasStory(7, 2));
    EXPECT_FALSE(HasStory(9, 3));  // The story has ended.
}

TEST_F(RaidTest, NewLocationsAreLimitedByDay) {
    const auto user = AppModel::EditUser();
    EXPECT_TRUE(user.Raids().IsLocationsLimitExceeded());
    // The count of 3 stays, but a refresh one minute before the normalization time belongs to the
    // day before, so it no longer limits anything.
    user.RawGameData()->RaidData->LastRefreshTime = user.RawGameData()->NormalizationTime.AddMinutes(-1);
    EXPECT_FALSE(user.Raids().IsLocationsLimitExceeded());
}

TEST_F(RaidTest, AServerMaySendNeitherRaidsNorMonsters) {
    const auto count = [](const char* received) {
        const auto data = FromNames<UserGameData>(received);
        auto user = AppModel::EditUser();
        // The first text leaves out both objects and the second sends them without lists. Neither
        // may break the search. In the third, the raid at (3, 4) and the monster at (5, 4) lie in
        // the area, which makes 2.
        user.RawGameData()->RaidData = data->RaidData;
        user.RawGameData()->MonstersData = data->MonstersData;
        return MapManager::GetTargets(user, MapRectStruct(0, 50, 0, 50)).Count();
    };
    EXPECT_EQ(count("{}"), 0);
    EXPECT_EQ(count(R"({"RaidData":{},"MonstersData":{}})"), 0);
    EXPECT_EQ(
        count(
            R"({"RaidData":{"Locations":[{"Id":1,"MapPos":{"X":3,"Y":4}}]},
                "MonstersData":{"Monsters":[{"Id":1,"Position":{"X":5,"Y":4}}]}})"),
        2);
}

}
}
