/*
 * Checks how an object derives its level, its requirements and the state of its work from its own
 * data and the configured types, and what it announces when a newer copy is merged into it. The
 * fixture configures a few types and signs in with an empty state, and the tests read their
 * objects from JSON. In the last test the steps build on each other, because the same objects are
 * merged again and again.
 */
#include "model/player/SceneObject.h"

#include "base/Exception.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/messages/BaseNotification.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObjectInfo.h"
#include "model/sector/SectorWrapper.h"
#include "net/ServerTimeManager.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class SceneObjectTest : public PlayerFixture {
protected:
    SceneObjectTest() {
        // Type 1 is a wall with two levels, and the second level needs no time. 2 is a road, 3 a technology, 4 a gate,
        // 5 a tower and 6 a robot.
        Configure(R"("SceneObjectTypes":[
                {"Id":1,
                 "SaleableInfo":{
                     "RequiredObjects":[{"TypeId":70}],
                     "LevelInfos":[
                         {"ConstructionSeconds":60},{"ConstructionSeconds":0,"RequiredObjects":[{"TypeId":71}]}]},
                 "BuildingInfo":{"GroupId":2,"DefensiveKind":0,"LevelInfos":[{},{}]}},
                {"Id":2,"SaleableInfo":{"LevelInfos":[{"ConstructionSeconds":60}]},
                 "BuildingInfo":{"GroupId":2,"DefensiveKind":3,"LevelInfos":[{}]}},
                {"Id":3,
                 "SaleableInfo":{"LevelInfos":[
                     {"ConstructionSeconds":60},{"ConstructionSeconds":0},{"ConstructionSeconds":0}]},
                 "TechnologyInfo":{}},
                {"Id":4,"BuildingInfo":{"DefensiveKind":1}},{"Id":5,"BuildingInfo":{"DefensiveKind":2}},
                {"Id":6,"BuildingInfo":{"DefensiveKind":6}}])");
        SignIn("{}");
    }
    static Ref<SceneObject> Read(const char* json) { return FromNames<SceneObject>(json); }
    // Merges a copy into the held object as a refresh does. The guard is released on return, so
    // that a test can take one of its own right after.
    static void Merge(SceneObject& held, const char* json) {
        auto user = AppModel::EditUser();
        held.Update(user, Read(json));
    }
    static DateTime At(int64_t seconds) { return DateTime::FromUnixMilliseconds(seconds * 1000); }
};

TEST_F(SceneObjectTest, ItsNextLevelComesFromTheConfiguration) {
    // Here max is the highest level, a next level of -1 means that there is none, and required is
    // the type of the first required object or 0 without a list. Troops ignore the level in their
    // construction data, which is why the fourth case has level 0 instead of 2.
    const struct {
        const char* json;
        int32_t level, max, next, required;
    } cases[] = {
        {R"({"TypeId":1,"BuildingInfo":{},"ConstructionInfo":{"Level":0}})", 0, 2, 1,
         70},  // The level has no requirement, so that of the type counts.
        {R"({"TypeId":1,"BuildingInfo":{},"ConstructionInfo":{"Level":1}})", 1, 2, 2, 71},
        {R"({"TypeId":1,"BuildingInfo":{},"ConstructionInfo":{"Level":2}})", 2, 2, -1, 0},
        {R"({"TypeId":1,"TroopsInfo":{"Count":5},"ConstructionInfo":{"Level":2}})", 0, 2, 1, 70},
        {R"({"TypeId":99,"ConstructionInfo":{"Level":2}})", 2, 0, -1, 0},  // This type isn't configured.
        {R"({"TypeId":1,"DrawingInfo":{"DrawingParts":[1,0,2]}})", 0, 1, 1, 70},
        {R"({"TypeId":1,"DrawingInfo":{"DrawingParts":[1,1,2]}})", 1, 1, 2, 71},
    };
    // A drawing has level 1 when no part is missing, so [1,0,2] gives 0 and [1,1,2] gives 1. Its
    // highest level is 1, yet its next level still follows the type, so the complete drawing
    // expects level 2 with requirement 71.
    for (const auto& each : cases) {
        SCOPED_TRACE(each.json);
        const auto object = Read(each.json);
        EXPECT_EQ(object->Level(), each.level);
        EXPECT_EQ(object->MaxLevel(), each.max);
        EXPECT_EQ(object->NextLevel(), each.next);
        const auto required = object->RequiredObjects();
        EXPECT_EQ(required ? required[0]->TypeId : 0, each.required);
    }
    // A technology has no building levels, and asking for one throws instead of returning null.
    EXPECT_THROW(Read(R"({"TypeId":3,"TechnologyInfo":{}})")->GetBuildingLevelInfo(), InvalidOperationException);
    // A technology is identified by its type, so its key is 3. The same object without technology
    // data is identified by its ID 8.
    EXPECT_EQ(Read(R"({"Id":8,"TypeId":3,"TechnologyInfo":{}})")->Key(), 3);
    EXPECT_EQ(Read(R"({"Id":8,"TypeId":3})")->Key(), 8);
}

TEST_F(SceneObjectTest, ADrawingIsUsedUpPartByPart) {
    const auto drawing = Read(R"({"DrawingInfo":{"DrawingParts":[1,1,2]}})")->DrawingInfo;
    // One piece of each part is used, which turns [1,1,2] into [0,0,1]. One kind of part is left,
    // so the drawing is no longer complete until the use is undone.
    drawing->Utilize();
    EXPECT_EQ(drawing->PartsCollected(), 1);
    EXPECT_FALSE(drawing->IsCollected());
    drawing->UndoUtilize();
    EXPECT_TRUE(drawing->IsCollected());
}

TEST_F(SceneObjectTest, WorkIsIdleStartingRunningOrDone) {
    // Work that has a start but no finish is in progress without any time left. In the fourth case
    // the wall still counts as upgrading, but the technology doesn't. In the last case start and
    // finish are equal, which means no work, although both are still ahead of the clock.
    const struct {
        const char* times;
        bool inProgress, upgradingWall, upgradingTechnology, hasLeftTime;
    } cases[] = {
        {R"("Level":1)", false, false, false, false},
        {R"("Level":0,"ConstructionStartTime":1000)", true, true, true, false},
        {R"("Level":0,"ConstructionStartTime":1000,"ConstructionFinishTime":9000)", true, true, true, true},
        {R"("Level":1,"ConstructionStartTime":1000,"ConstructionFinishTime":9000)", true, true, false,
         true},  // The next level needs no time.
        {R"("Level":1,"ConstructionStartTime":9000,"ConstructionFinishTime":9000)", false, false, false, false},
    };
    // Five seconds lie between the start at 1000 and the finish at 9000 milliseconds.
    AppModel::ServerTime().SetUtcNow(At(5));
    for (const auto& each : cases) {
        SCOPED_TRACE(each.times);
        const auto wall =
            Read((R"({"TypeId":1,"BuildingInfo":{},"ConstructionInfo":{)" + std::string(each.times) + "}}").c_str());
        const auto technology =
            Read((R"({"TypeId":3,"TechnologyInfo":{},"ConstructionInfo":{)" + std::string(each.times) + "}}").c_str());
        EXPECT_EQ(wall->InProgress(), each.inProgress);
        EXPECT_EQ(wall->IsUpgrading(), each.upgradingWall);
        EXPECT_EQ(technology->IsUpgrading(), each.upgradingTechnology);
        EXPECT_EQ(wall->HasLeftTime(), each.hasLeftTime);
    }
    // When decor is ignored, work on the wall, gate, tower and robot doesn't count, but work on
    // the road still does. The wall and the road share group 2, so the defensive kind decides and
    // not the group.
    for (const bool ignoreDecor : {false, true}) {
        for (const char* defence : {"1", "4", "5", "6"})
            EXPECT_EQ(Read((R"({"ConstructionInfo":{"ConstructionStartTime":1},"TypeId":)" + std::string(defence) + "}")
                               .c_str())
                          ->BuildingInProgress(ignoreDecor),
                      !ignoreDecor)
                << defence;
        EXPECT_TRUE(
            Read(R"({"TypeId":2,"ConstructionInfo":{"ConstructionStartTime":1}})")->BuildingInProgress(ignoreDecor));
    }
}

TEST_F(SceneObjectTest, ProgressFollowsTheStateNotTheClock) {
    const auto work =
        Read(R"({"ConstructionInfo":{"ConstructionStartTime":36000000,"ConstructionFinishTime":39600000}})")
            ->ConstructionInfo;  // This work takes an hour.
    const auto user = AppModel::ReadUser();
    // Progress is measured at the time of the state, which is set here relative to the start of
    // the work. After 900 of 3600 seconds it is 25. After 3599 seconds the 99.97 is cut to 99, so
    // that 100 doesn't appear before the end, and after 5400 seconds it stays at 100.
    const auto progressAt = [&](int64_t seconds) {
        user.RawGameData()->NormalizationTime = At(36000 + seconds);
        return work->Progress();
    };
    EXPECT_EQ(progressAt(900), 25);
    EXPECT_EQ(progressAt(3599), 99);
    EXPECT_EQ(progressAt(5400), 100);
    // The work now takes no time at all. This must give 100 instead of a division by zero, even at
    // a time before the start.
    work->ConstructionStartTime = work->ConstructionFinishTime;
    EXPECT_EQ(progressAt(-5), 100);
    work->ConstructionFinishTime = std::nullopt;
    EXPECT_EQ(progressAt(0), std::nullopt);
}

TEST_F(SceneObjectTest, AFreshCopyTellsWhatChanged) {
    // The 77 seconds are only in this held object and in none of the copies merged below. The
    // check further down shows that merging keeps them.
    const auto building = Read(
        R"({"Id":1,"TypeId":1,"BuildingInfo":{"Broken":true},
            "ConstructionInfo":{"Level":1,"_originalConstructionSeconds":77}})");
    const auto work = building->ConstructionInfo;
    {
        // The access for reading ends with this block, before the merges edit the user.
        const auto user = AppModel::ReadUser();
        Watch("built", user.Sector().OnBuildingFinished);
        Watch("technology", user.Technologies().OnChanged);
        Watch("buyable", building->Buyable().OnChanged);
        Watch("level", work->Constructible().OnLevelChanged);
        Watch("started", work->Constructible().OnConstructionStarted);
        Watch("finished", work->Constructible().OnConstructionFinished);
    }
    Merge(*building, R"({"Id":1,"TypeId":1,"BuildingInfo":{"Broken":true},"ConstructionInfo":{"Level":1}})");
    EXPECT_THAT(Raised(), IsEmpty());
    Merge(*building,
          R"({"Id":1,"TypeId":1,"BuildingInfo":{},"ConstructionInfo":{"Level":1,"ConstructionStartTime":1000}})");
    // Raised returns what has come since its last call, in the order in which it came, so the
    // work's own event has to precede that of the buyable object.
    EXPECT_THAT(Raised(), ElementsAre("started", "buyable"));
    // For a building this flag doesn't hold back the notification, unlike for the technology
    // below. The merge that finishes the level also clears it.
    work->InstantFinish = true;
    Merge(*building, R"({"Id":1,"TypeId":1,"BuildingInfo":{},"ConstructionInfo":{"Level":2}})");
    EXPECT_THAT(Raised(), ElementsAre("level", "finished", "built"));
    // The merge updates the work object instead of replacing it. With a new object, the handlers
    // registered above would be lost.
    EXPECT_EQ(building->ConstructionInfo, work);
    EXPECT_FALSE(work->InstantFinish);
    // Each call takes one notification out of the queue, so true followed by false means that
    // exactly one was waiting.
    const auto isTold = [] { return static_cast<bool>(AppModel::EditUser().Notifications().Dequeue()); };
    EXPECT_TRUE(isTold());
    EXPECT_FALSE(isTold());
    EXPECT_EQ(work->OriginalConstructionSeconds(), 77);

    const auto technology = Read(R"({"TypeId":3,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}})");
    Merge(*technology, R"({"TypeId":3,"TechnologyInfo":{},"ConstructionInfo":{"Level":2}})");
    EXPECT_THAT(Raised(), ElementsAre("technology"));
    EXPECT_TRUE(isTold());
    technology->ConstructionInfo->InstantFinish = true;  // The player already knows about this level.
    Merge(*technology, R"({"TypeId":3,"TechnologyInfo":{},"ConstructionInfo":{"Level":3}})");
    EXPECT_FALSE(isTold());

    // If the client has announced the end of some work shortly before the server, it isn't announced again.
    Merge(
        *building,
        R"({"Id":1,"TypeId":1,"BuildingInfo":{},
            "ConstructionInfo":{"Level":1,"ConstructionStartTime":1000,"ConstructionFinishTime":2000}})");
    // Both copies are behind the held objects: the building goes from level 2 back to 1 and the
    // technology from 3 back to 2, each with work that has a start and a finish. Neither step back
    // may put a notification into the queue.
    Merge(
        *technology,
        R"({"TypeId":3,"TechnologyInfo":{},
            "ConstructionInfo":{"Level":2,"ConstructionStartTime":1000,"ConstructionFinishTime":2000}})");
    EXPECT_FALSE(isTold());
}

}
}
