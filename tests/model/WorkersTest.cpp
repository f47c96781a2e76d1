#include "base/Exception.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/WorkerWrapper.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;

constexpr int64_t HourMs = 3'600'000;

class WorkersTest : public PlayerFixture {
protected:
    /// The player can have four builders and a temporary one. The types are a building of the base (200), a building of
    /// the future (201) and a decoration (202).
    WorkersTest() {
        Configure(
            R"("ConstructionData":{
                   "ExtraWorkerPrices":[{"GoldMoney":10},{"GoldMoney":20},{"GoldMoney":30}],
                   "UpgradeWorkerPrices":[{"GoldMoney":5}],"MaxAdditionalWorkersCount":1},
               "SceneObjectTypes":[
                   {"Id":200,"BuildingInfo":{"GroupId":0}},{"Id":201,"BuildingInfo":{"GroupId":0}},
                   {"Id":202,"BuildingInfo":{"GroupId":2,"DefensiveKind":0}}])");
    }

    struct Work {
        int32_t Id;
        int32_t Hours;
        int32_t TypeId = 200;
        bool Broken = false;
    };
    /// `workers` has members of `ConstructionData`. `temporary` contains the hours after which temporary workers leave.
    static void Start(const char* feature, const std::string& workers, const std::vector<int>& temporary,
                      const std::vector<Work>& works) {
        AppModel::Reset();
        SetFeatures({feature});
        std::string dates, objects;
        for (const int hours : temporary) dates += (dates.empty() ? "" : ",") + std::to_string(hours * HourMs);
        for (const auto& work : works)
            objects += (objects.empty() ? "" : ",") + ("{\"Id\":" + std::to_string(work.Id)) +
                       ",\"TypeId\":" + std::to_string(work.TypeId) +
                       ",\"ConstructionInfo\":{\"ConstructionStartTime\":1,\"ConstructionFinishTime\":" +
                       std::to_string(work.Hours * HourMs) +
                       "},\"BuildingInfo\":{\"Broken\":" + (work.Broken ? "1" : "0") +
                       "},\"GraphicsInfo\":{\"Layer\":" + (work.TypeId == 201 ? "1" : "0") + "}}";
        SignIn(("{\"ConstructionData\":{" + workers + ",\"AdditionalWorkersExpireDateTimes\":[" + dates +
                "]},\"Sector\":{\"SectorScene\":{\"SceneObjects\":[" + objects + "]}}}")
                   .c_str());
    }

    /// Returns a sign for each builder: "f" is free, "F" is free and upgraded, "t" is free and temporary, and "-" is
    /// missing. A number is the id of the building on which the builder works. "!" marks a builder who has already
    /// left.
    static std::string Places() {
        std::string places;
        for (const auto& worker : AppModel::ReadUser().Workers().Workers()) {
            if (!places.empty()) places += ' ';
            if (worker->State == WorkerState::Disabled) places += '-';
            if (worker->State == WorkerState::Ready) places += worker->IsUpgraded ? 'F' : worker->Until ? 't' : 'f';
            if (worker->State == WorkerState::Busy)
                places += (worker->Expired      ? "!"
                           : worker->IsUpgraded ? "F"
                                                : "") +
                          std::to_string(worker->SceneObject->Id);
        }
        return places;
    }
};

TEST_F(WorkersTest, TheLongestWorkGoesToThoseWhoStay) {
    const Work first{1, 10}, second{2, 12};
    const struct {
        const char* Workers;
        std::vector<int> Temporary;
        std::vector<Work> Works;
        bool TimeValidation;
        const char* Places;
        bool Missing = false;
    } cases[] = {
        {R"("ConstructionWorkersCount":3,"UpgradedConstructionWorkersCount":1)", {}, {}, true, "F f f - -"},
        {R"("ConstructionWorkersCount":1)", {11}, {first, second}, true, "2 1 - - -"},
        {R"("ConstructionWorkersCount":1)", {9}, {first, second}, true, "2 t - - -", true},
        {R"("ConstructionWorkersCount":1)", {9}, {first, second}, false, "2 1 - - -"},
        {R"("ConstructionWorkersCount":1)", {}, {first, second}, false, "2 !1 - - -"},
        {R"("ConstructionWorkersCount":2,"UpgradedConstructionWorkersCount":1)",
         {},
         {first, second},
         true,
         "F1 2 - - -"},
        // The work uses the temporary worker who leaves first after its end.
        {R"("ConstructionWorkersCount":0)", {30, 11, 13}, {first}, true, "t 1 t - -"},
        // Only upgraded builders work on buildings of the future. Decorations and repairs need no builder.
        {R"("ConstructionWorkersCount":2)", {}, {{1, 10, 201}}, false, "f f - - -", true},
        {R"("ConstructionWorkersCount":2,"UpgradedConstructionWorkersCount":1)",
         {},
         {{1, 10, 201}},
         true,
         "F1 f - - -"},
        // The longest work comes first, unless this leaves a building of the future without a builder.
        {R"("ConstructionWorkersCount":2,"UpgradedConstructionWorkersCount":2)",
         {},
         {{1, 12}, {2, 1, 201}},
         true,
         "F1 F2 - - -"},
        {R"("ConstructionWorkersCount":2,"UpgradedConstructionWorkersCount":1)",
         {11},
         {{1, 12}, {2, 10}, {3, 1, 201}},
         true,
         "F3 1 2 - -",
         true},
        {R"("ConstructionWorkersCount":1)", {}, {{1, 10, 202}, {2, 12, 200, true}}, true, "f - - - -"},
        // The player has more builders than the configuration allows.
        {R"("ConstructionWorkersCount":5)", {20}, {first}, true, "1 f f f f t"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.Workers) + " " + each.Places);
        Start(each.TimeValidation ? "construction_worker_time_validation_enabled" : "", each.Workers, each.Temporary,
              each.Works);
        EXPECT_EQ(Places(), each.Places);
        auto user = AppModel::EditUser();
        if (each.Missing)
            EXPECT_THROW(user.Workers().Update(), ArgumentException);
        else
            user.Workers().Update();
    }
}

TEST_F(WorkersTest, FreePlacesTellWhatTheyCost) {
    Start("", R"("ConstructionWorkersCount":3,"UpgradedConstructionWorkersCount":1)", {}, {});
    const auto user = AppModel::ReadUser();
    std::vector<double> prices;
    for (const auto& worker : user.Workers().Workers()) prices.push_back(worker->Price ? worker->Price->GoldMoney : 0);
    EXPECT_THAT(prices, ElementsAre(0, 5, 5, 30, 30));
}

TEST_F(WorkersTest, LimitsDependOnWhetherTemporaryOnesCountApart) {
    const struct {
        std::vector<int> Temporary;
        const char* Workers;
        bool Apart;
        bool Reached;
    } cases[] = {{{}, R"("ConstructionWorkersCount":3)", false, false},
                 {{5}, R"("ConstructionWorkersCount":3)", false, true},
                 {{}, R"("ConstructionWorkersCount":4)", true, false},
                 {{5}, R"("ConstructionWorkersCount":1)", true, true}};
    for (const auto& each : cases) {
        Start(each.Apart ? "separated_construction_workers" : "", each.Workers, each.Temporary, {});
        EXPECT_EQ(AppModel::ReadUser().Workers().MaxAdditionalWorkersCountReached(), each.Reached);
    }
}

}
}
