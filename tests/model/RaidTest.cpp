#include "model/map/MapManager.h"
#include "model/map/MapRect.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/UserRaidData.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// One story of three steps, the last one from level 8 on.
class RaidTest : public PlayerFixture {
protected:
    RaidTest() {
        Configure(R"("sot":[],"rst":[{"i":2,"s":[{"i":1,"l":6},{"i":2,"l":6},{"i":3,"l":8}]}],"rlr":3)");
        SignIn(R"({"t":1772323200000,"ra":{"d":1772323200000,"a":3,"s":{"s":{"2":{}}},"l":[{"i":1,"r":{"i":2}}]}})");
    }

    static bool HasStory(int32_t wonLevel, int32_t completedStep, int32_t stepOnMap = 0) {
        const auto user = AppModel::EditUser();
        auto& data = *user.RawGameData()->RaidData;
        data.MaxWonLevel = wonLevel;
        data.StoryData->StoryInfoById[2]->CompletedStep = completedStep;
        data.Locations[0]->StoryInfo->StepId = stepOnMap;
        return user.Raids().GetCurrentStory() != nullptr;
    }
};

TEST_F(RaidTest, StoriesGoOnStepByStep) {
    EXPECT_FALSE(HasStory(4, 0));
    EXPECT_TRUE(HasStory(5, 0));
    EXPECT_TRUE(HasStory(5, 1));
    EXPECT_FALSE(HasStory(5, 1, 2));  // it is on the map already
    EXPECT_FALSE(HasStory(5, 2));
    EXPECT_TRUE(HasStory(7, 2));
    EXPECT_FALSE(HasStory(9, 3));  // the end
}

TEST_F(RaidTest, NewLocationsAreLimitedByDay) {
    const auto user = AppModel::EditUser();
    EXPECT_TRUE(user.Raids().IsLocationsLimitExceeded());
    user.RawGameData()->RaidData->LastRefreshTime = user.RawGameData()->NormalizationTime.AddMinutes(-1);
    EXPECT_FALSE(user.Raids().IsLocationsLimitExceeded());
}

TEST_F(RaidTest, AServerMaySendNeitherRaidsNorMonsters) {
    const auto count = [](const char* received) {
        const auto data = JsonMain::FromJsonStr<UserGameData>(received);
        auto user = AppModel::EditUser();
        user.RawGameData()->RaidData = data->RaidData;
        user.RawGameData()->MonstersData = data->MonstersData;
        return MapManager::GetTargets(user, MapRectStruct(0, 50, 0, 50)).Count();
    };
    EXPECT_EQ(count("{}"), 0);
    EXPECT_EQ(count(R"({"ra":{},"umd":{}})"), 0);
    EXPECT_EQ(count(R"({"ra":{"l":[{"i":1,"m":{"x":3,"y":4}}]},"umd":{"m":[{"i":1,"p":{"x":5,"y":4}}]}})"), 2);
}

}
}
