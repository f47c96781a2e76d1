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
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class SceneObjectTest : public PlayerFixture {
protected:
    SceneObjectTest() {
        // A wall with two levels, the second of them at once; a road; a technology; a gate, a tower and a robot.
        Configure(R"("sot":[
            {"i":1,"si":{"ro":[{"t":70}],"lc":[{"c":60},{"c":0,"ro":[{"t":71}]}]},"bi":{"g":2,"k":0,"lc":[{},{}]}},
            {"i":2,"si":{"lc":[{"c":60}]},"bi":{"g":2,"k":3,"lc":[{}]}},
            {"i":3,"si":{"lc":[{"c":60},{"c":0},{"c":0}]},"ci":{}},
            {"i":4,"bi":{"k":1}},{"i":5,"bi":{"k":2}},{"i":6,"bi":{"k":6}}])");
        SignIn("{}");
    }
    static Ref<SceneObject> Read(const char* json) { return JsonMain::FromJsonStr<SceneObject>(json); }
    static void Merge(SceneObject& held, const char* json) {
        auto user = AppModel::EditUserOrUseCurrent();
        held.Update(user, Read(json));
    }
    static DateTime At(int64_t seconds) { return DateTime::FromUnixMilliseconds(seconds * 1000); }
};

TEST_F(SceneObjectTest, ItsNextLevelComesFromTheConfiguration) {
    const struct {
        const char* json;
        int32_t level, max, next, required;
    } cases[] = {
        {R"({"t":1,"bi":{},"c":{"l":0}})", 0, 2, 1, 70},   // the type's own, as the level has none
        {R"({"t":1,"bi":{},"c":{"l":1}})", 1, 2, 2, 71},
        {R"({"t":1,"bi":{},"c":{"l":2}})", 2, 2, -1, 0},
        {R"({"t":1,"ti":{"c":5},"c":{"l":2}})", 0, 2, 1, 70},
        {R"({"t":99,"c":{"l":2}})", 2, 0, -1, 0},          // not configured
        {R"({"t":1,"d":{"p":[1,0,2]}})", 0, 1, 1, 70},
        {R"({"t":1,"d":{"p":[1,1,2]}})", 1, 1, 2, 71},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.json);
        const auto object = Read(each.json);
        EXPECT_EQ(object->Level(), each.level);
        EXPECT_EQ(object->MaxLevel(), each.max);
        EXPECT_EQ(object->NextLevel(), each.next);
        const auto required = object->RequiredObjects();
        EXPECT_EQ(required ? required[0]->TypeId : 0, each.required);
    }
    EXPECT_THROW(Read(R"({"t":3,"tci":{}})")->GetBuildingLevelInfo(), InvalidOperationException);
    EXPECT_EQ(Read(R"({"i":8,"t":3,"tci":{}})")->Key(), 3);
    EXPECT_EQ(Read(R"({"i":8,"t":3})")->Key(), 8);
}

TEST_F(SceneObjectTest, ADrawingIsUsedUpPartByPart) {
    const auto drawing = Read(R"({"d":{"p":[1,1,2]}})")->DrawingInfo;
    drawing->Utilize();
    EXPECT_EQ(drawing->PartsCollected(), 1);
    EXPECT_FALSE(drawing->IsCollected());
    drawing->UndoUtilize();
    EXPECT_TRUE(drawing->IsCollected());
}

TEST_F(SceneObjectTest, WorkIsIdleStartingRunningOrDone) {
    const struct {
        const char* times;
        bool inProgress, upgradingWall, upgradingTechnology, hasLeftTime;
    } cases[] = {
        {R"("l":1)", false, false, false, false},
        {R"("l":0,"s":1000)", true, true, true, false},
        {R"("l":0,"s":1000,"f":9000)", true, true, true, true},
        {R"("l":1,"s":1000,"f":9000)", true, true, false, true},  // the next level is built at once
        {R"("l":1,"s":9000,"f":9000)", false, false, false, false},
    };
    AppModel::ServerTime().SetUtcNow(At(5));
    for (const auto& each : cases) {
        SCOPED_TRACE(each.times);
        const auto wall = Read((R"({"t":1,"bi":{},"c":{)" + std::string(each.times) + "}}").c_str());
        const auto technology = Read((R"({"t":3,"tci":{},"c":{)" + std::string(each.times) + "}}").c_str());
        EXPECT_EQ(wall->InProgress(), each.inProgress);
        EXPECT_EQ(wall->IsUpgrading(), each.upgradingWall);
        EXPECT_EQ(technology->IsUpgrading(), each.upgradingTechnology);
        EXPECT_EQ(wall->HasLeftTime(), each.hasLeftTime);
    }
    for (const bool ignoreDecor : {false, true}) {
        for (const char* defence : {"1", "4", "5", "6"})
            EXPECT_EQ(
                Read((R"({"c":{"s":1},"t":)" + std::string(defence) + "}").c_str())->BuildingInProgress(ignoreDecor),
                !ignoreDecor)
                << defence;
        EXPECT_TRUE(Read(R"({"t":2,"c":{"s":1}})")->BuildingInProgress(ignoreDecor));
    }
}

TEST_F(SceneObjectTest, ProgressFollowsTheStateNotTheClock) {
    const auto work = Read(R"({"c":{"s":36000000,"f":39600000}})")->ConstructionInfo;  // one hour
    const auto user = AppModel::ReadUser();
    const auto progressAt = [&](int64_t seconds) {
        user.RawGameData()->NormalizationTime = At(36000 + seconds);
        return work->Progress();
    };
    EXPECT_EQ(progressAt(900), 25);
    EXPECT_EQ(progressAt(3599), 99);
    EXPECT_EQ(progressAt(5400), 100);
    work->ConstructionStartTime = work->ConstructionFinishTime;
    EXPECT_EQ(progressAt(-5), 100);
    work->ConstructionFinishTime = std::nullopt;
    EXPECT_EQ(progressAt(0), std::nullopt);
}

TEST_F(SceneObjectTest, AFreshCopyTellsWhatChanged) {
    const auto building = Read(R"({"i":1,"t":1,"bi":{"b":true},"c":{"l":1,"o":77}})");
    const auto work = building->ConstructionInfo;
    {
        const auto user = AppModel::ReadUser();
        Watch("built", user.Sector().OnBuildingFinished);
        Watch("technology", user.Technologies().OnChanged);
        Watch("buyable", building->Buyable().OnChanged);
        Watch("level", work->Constructable().OnLevelChanged);
        Watch("started", work->Constructable().OnConstructionStarted);
        Watch("finished", work->Constructable().OnConstructionFinished);
    }
    Merge(*building, R"({"i":1,"t":1,"bi":{"b":true},"c":{"l":1}})");
    EXPECT_THAT(Raised(), IsEmpty());
    Merge(*building, R"({"i":1,"t":1,"bi":{},"c":{"l":1,"s":1000}})");
    EXPECT_THAT(Raised(), ElementsAre("started", "buyable"));
    work->InstantFinish = true;
    Merge(*building, R"({"i":1,"t":1,"bi":{},"c":{"l":2}})");
    EXPECT_THAT(Raised(), ElementsAre("level", "finished", "built"));
    EXPECT_EQ(building->ConstructionInfo, work);
    EXPECT_FALSE(work->InstantFinish);
    const auto isTold = [] { return static_cast<bool>(AppModel::EditUser().Notifications().Dequeue()); };
    EXPECT_TRUE(isTold());
    EXPECT_FALSE(isTold());
    EXPECT_EQ(work->OriginalConstructionSeconds(), 77);

    const auto technology = Read(R"({"t":3,"tci":{},"c":{"l":1}})");
    Merge(*technology, R"({"t":3,"tci":{},"c":{"l":2}})");
    EXPECT_THAT(Raised(), ElementsAre("technology"));
    EXPECT_TRUE(isTold());
    technology->ConstructionInfo->InstantFinish = true;  // the player knows
    Merge(*technology, R"({"t":3,"tci":{},"c":{"l":3}})");
    EXPECT_FALSE(isTold());

    // What was told here a moment before the server got there isn't told again.
    Merge(*building, R"({"i":1,"t":1,"bi":{},"c":{"l":1,"s":1000,"f":2000}})");
    Merge(*technology, R"({"t":3,"tci":{},"c":{"l":2,"s":1000,"f":2000}})");
    EXPECT_FALSE(isTold());
}

}
}
