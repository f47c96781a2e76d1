/*
 * Checks the queues in which troops are trained: how orders are filled, split and undone, and how
 * trained troops are claimed. Start builds a fresh model with the given feature and orders, and
 * the tests then change it through the factory or directly through the orders it returns. The text
 * from Orders() serves as a snapshot of the queues. With the feature `Claimed`, a finished order
 * stays at the front and blocks its queue until its troops are claimed, and only then does
 * StartNextOrder go on.
 */
#include "base/text/Format.h"
#include "model/army/Troops.h"
#include "model/army/TroopsCommands.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/commands/RequestDto.h"
#include "model/commands/RequestResponseManager.h"
#include "model/config/SceneObjectType.h"
#include "model/player/ConstructionObjInfo.h"
#include "net/ClientLogicException.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

constexpr int32_t Infantry = 1, Dogs = 2, Tanks = 5, Guns = 9, Recon = 13, Planes = 14, Marines = 47, Trap = 11000,
                  FutureInfantry = 10001, FutureTanks = 10002;
// Equals NormalizationTime in Start, so the state is exactly up to date.
const auto Now = DateTime::FromUnixMilliseconds(3'600'000);
constexpr auto Claimed = "claimed_troops_orders_2_enabled";

/// Training one soldier takes a minute.
class TroopsFactoryTest : public PlayerFixture {
protected:
    // Resets the model first, so a test can call it again for each of its cases. `orders` is the
    // content of a JSON array, without the brackets.
    static void Start(const char* feature = "", const std::string& orders = "") {
        AppModel::Reset();
        std::string types;
        const struct {
            int32_t Id, Group, Kind;
        } troops[] = {{Infantry, 0, 0}, {Dogs, 0, 0},    {Tanks, 4, 0}, {Guns, 2, 0},       {Recon, 6, 2},
                      {Planes, 6, 0},   {Marines, 0, 0}, {Trap, 21, 0}, {FutureInfantry, 30, 0},
                      {FutureTanks, 31, 0}};
        // Doubled braces in the format stand for single ones in the JSON. Every type gets the same
        // 60 seconds per soldier.
        for (const auto& each : troops)
            types +=
                (types.empty() ? "" : ",") +
                std::string(Format(
                    R"({{"Id":{0},"TroopsInfo":{{"GroupId":{1},"KindId":{2}}},
                         "SaleableInfo":{{"LevelInfos":[{{"ConstructionSeconds":60}}]}}}})",
                    each.Id, each.Group, each.Kind));
        Configure("\"SceneObjectTypes\":[" + types + "]");
        SetFeatures({feature});
        AppModel::ServerTime().SetUtcNow(Now);
        // The limits are the largest order sizes by group: 100 for group 0 and 10 for each of the
        // two groups of the future.
        SignIn(
            (R"({"NormalizationTime":3600000,"ConstructionData":{"TroopsQueueCountLimit":{"0":100,"30":10,"31":10}},
                "StatsData":{},"TroopsData":{"Troops":{},"TroopsFactory":{"Orders":[)" +
             orders + "]}}}")
                .c_str());
    }
    // Returns the action that takes the order back. `isStarted` tells whether the call has also
    // begun training, which needs a free queue.
    static Action<UserEditGuard&> AddOrder(int32_t typeId, int64_t count, std::optional<int32_t> queue,
                                           bool& isStarted) {
        auto user = AppModel::EditUser();
        const auto type = StaticData::GetObjectType(typeId);
        return user.Troops().Factory().AddOrder(*type, count, DateTime(), queue, isStarted);
    }
    static bool Add(int32_t typeId, int64_t count, std::optional<int32_t> queue = std::nullopt) {
        bool isStarted = false;
        AddOrder(typeId, count, queue, isStarted);
        return isStarted;
    }
    static int64_t Claim(int64_t orderId) {
        int64_t count = 0;
        // The edit guard is a temporary, so it is gone before the caller reads the orders.
        AppModel::EditUser().Troops().Factory().ClaimOrder(orderId, count);
        return count;
    }
    // Returns the order itself, not a copy, so tests can finish it by hand. The result is null
    // once the order is gone.
    static Ref<TroopsOrder> Order(int64_t id) { return AppModel::ReadUser().Troops().Factory().GetOrder(id); }
    /// Returns all orders, such as "#1: 100 of 1 in training, #2: 50 of 1 (20 ready)".
    static String Orders() {
        const auto user = AppModel::ReadUser();
        return String::Join(", ", user.Troops().Factory().Orders().Select([](const auto& order) {
            // Trained troops stay in TotalCount until they are claimed, so the difference is what
            // is ready.
            const int64_t ready = order->TotalCount - order->PendingCount;
            return Format("#{0}: {1} of {2}{3}{4}", order->Id, order->TotalCount, order->TypeId,
                          ready ? Format(" ({0} ready)", ready) : String(""),
                          order->ConstructionInfo->ConstructionFinishTime ? " in training" : "");
        }));
    }
};

TEST_F(TroopsFactoryTest, AnOrderFillsUpTheLastOneOfItsQueue) {
    Start();
    EXPECT_TRUE(Add(Infantry, 250));
    // 250 are split by the limit of 100. Only the first order starts, the others wait.
    EXPECT_EQ(Orders(), "#1: 100 of 1 in training, #2: 100 of 1, #3: 50 of 1");
    EXPECT_FALSE(Add(Infantry, 30));
    EXPECT_FALSE(Add(Dogs, 5));
    // Order 3 has room for 20 more, but the dogs were ordered after it. Filling it would let these
    // soldiers overtake them, so a new order is made.
    EXPECT_FALSE(Add(Infantry, 5));
    EXPECT_EQ(Orders(), "#1: 100 of 1 in training, #2: 100 of 1, #3: 80 of 1, #4: 5 of 2, #5: 5 of 1");
    EXPECT_TRUE(Add(FutureInfantry, 1, 1));
    // The same type in queue 2 starts at once, because each queue number trains on its own. A
    // further order there has to wait.
    EXPECT_TRUE(Add(FutureInfantry, 1, 2));
    EXPECT_FALSE(Add(FutureInfantry, 1, 2));
}

TEST_F(TroopsFactoryTest, OrdersHaveALargestSize) {
    // Group alone doesn't decide the size: marines share group 0 with infantry but stop at 25, and
    // recon and planes share group 6 but differ. Traps are not split at all.
    const struct {
        int32_t TypeId;
        int64_t Size;
    } cases[] = {{Tanks, 25}, {Guns, 10}, {Recon, 25}, {Planes, 5}, {Marines, 25}, {FutureInfantry, 10}, {Trap, 999}};
    for (const auto& each : cases) {
        Start();
        Add(each.TypeId, 999);
        EXPECT_EQ(Order(1)->TotalCount, each.Size) << each.TypeId;
    }
}

TEST_F(TroopsFactoryTest, TakingAnOrderBackLeavesTheOthers) {
    // The feature changes which order takes additional troops, so undoing has to work both with
    // and without it.
    for (const char* feature : {"", Claimed}) {
        Start(
            feature,
            R"({"Id":7,"TypeId":1,"TotalCount":30,"PendingCount":30,
                "ConstructionInfo":{"ConstructionStartTime":1,"ConstructionFinishTime":60000}},
               {"Id":8,"TypeId":2,"TotalCount":5,"PendingCount":5,"ConstructionInfo":{}},
               {"Id":9,"TypeId":1,"TotalCount":10,"PendingCount":10,"ConstructionInfo":{}})");
        const auto before = Orders();
        // 5 fit into an existing order. 250 are more than the existing orders have room for, so
        // undoing must also remove new ones.
        for (const int64_t count : {5, 250}) {
            bool isStarted = false;
            const auto undo = AddOrder(Infantry, count, std::nullopt, isStarted);
            EXPECT_NE(Orders(), before);
            auto user = AppModel::EditUser();
            undo(user);
            EXPECT_EQ(Orders(), before);
        }
    }
}

TEST_F(TroopsFactoryTest, TheQueueWaitsUntilTroopsAreClaimed) {
    Start(
        Claimed,
        R"({"Id":7,"TypeId":1,"TotalCount":10,"PendingCount":7,
            "ConstructionInfo":{"ConstructionStartTime":1,"ConstructionFinishTime":60000}},
           {"Id":8,"TypeId":2,"TotalCount":4,"PendingCount":4,"ConstructionInfo":{}})");
    // 10 in total and 7 pending leave 3 to claim. They are taken off the total as well, so nothing
    // is left for a second claim, which throws.
    EXPECT_EQ(Claim(7), 3);
    EXPECT_THROW(Claim(7), ClientLogicException);
    EXPECT_EQ(Orders(), "#7: 7 of 1 in training, #8: 4 of 2");
    EXPECT_FALSE(Add(Infantry, 2));  // The first unfinished order takes these troops, not the last one.
    EXPECT_EQ(Order(7)->TotalCount, 9);

    // Both steps are needed for a complete order: nothing is pending and its construction is no
    // longer running.
    Order(7)->PendingCount = 0;
    Order(7)->ConstructionInfo->Finish();
    // The complete order can't take another soldier and still blocks the queue, so this one goes
    // into a new order that waits.
    EXPECT_FALSE(Add(Infantry, 1));
    auto user = AppModel::EditUser();
    auto& factory = user.Troops().Factory();
    const auto order = factory.GetOrder(7);
    EXPECT_EQ(factory.GetCompleteOrder(0), order);
    // There are three orders now, but the complete one is not counted here.
    EXPECT_EQ(factory.GetOrders(0).Count(), 2);
    const int64_t home = user.RawGameData()->TroopsData->Troops->Get(Infantry);
    int64_t count = 0;
    // Claiming all 9 removes the order, which makes room for the next one.
    const auto undo = factory.ClaimOrder(7, count);
    EXPECT_FALSE(factory.GetOrder(7));
    const auto next = factory.StartNextOrder(0);
    EXPECT_EQ(next->Id, 8);
    EXPECT_TRUE(factory.StartedOrderExist(0));
    // Undone in reverse order: first the start of order 8, then the claim that made it possible.
    // The claimed order returns to the front as the same object, and the troops at home are back
    // to the number before.
    factory.UndoStartNextOrder(*next);
    factory.UndoClaimOrder(*undo, order, count);
    EXPECT_FALSE(factory.StartedOrderExist(0));
    EXPECT_EQ(factory.Orders().First(), order);
    EXPECT_EQ(order->TotalCount, 9);
    EXPECT_EQ(user.RawGameData()->TroopsData->Troops->Get(Infantry), home);
}

TEST_F(TroopsFactoryTest, AClaimThatTheServerSeesDifferentlyLoadsTheCompleteState) {
    // After a claim the client has its own idea of the queue, and the answer must match it. With 7
    // pending it expects order 7 with a total of 7, and with 0 pending it expects order 8 to
    // start. A different total, a different order or a missing one makes the next request ask for
    // the complete state.
    const struct {
        int64_t pendingCount;  // on the client
        const char* answer;
        bool isSame;
    } cases[] = {
        {7, R"({"ChangedOrder":{"Id":7,"TypeId":1,"TotalCount":7,"PendingCount":7,"ConstructionInfo":{}}})", true},
        {7, R"({"ChangedOrder":{"Id":7,"TypeId":1,"TotalCount":6,"PendingCount":6,"ConstructionInfo":{}}})", false},
        {1, R"({"StartedOrder":{"Id":8,"TypeId":2,"TotalCount":4,"PendingCount":4,"ConstructionInfo":{}}})", false},
        {1, "{}", false},
        {0, R"({"StartedOrder":{"Id":8,"TypeId":2,"TotalCount":4,"PendingCount":4,"ConstructionInfo":{}}})", true},
        {0, R"({"StartedOrder":{"Id":9,"TypeId":2,"TotalCount":4,"PendingCount":4,"ConstructionInfo":{}}})", false},
        {0, "{}", false},
    };
    for (const auto& each : cases) {
        Start(
            Claimed,
            R"({"Id":7,"TypeId":1,"TotalCount":10,"PendingCount":7,
                "ConstructionInfo":{"ConstructionStartTime":1,"ConstructionFinishTime":60000}},
               {"Id":8,"TypeId":2,"TotalCount":4,"PendingCount":4,"ConstructionInfo":{}})");
        Order(7)->PendingCount = each.pendingCount;
        if (each.pendingCount == 0) Order(7)->ConstructionInfo->Finish();
        const auto claim = New<ActionSteps<ClaimTroopsPackCmd>>(UserRef(AppModel::ReadUser(), Order(7)));
        // Applies the claim locally before the answer arrives, which gives Accept something to
        // compare with.
        claim->Change();
        {
            // The block ends the edit before the next request is prepared.
            auto user = AppModel::EditUser();
            claim->Accept(user, claim->Request()->Value, FromNames<ClaimTroopsPackOutput>(each.answer));
        }
        RequestDto next;
        AppModel::ServerRequestResponse().InitRequestDto(next);
        EXPECT_EQ(next.IsForceRefresh, !each.isSame) << each.pendingCount << " " << each.answer;
    }
}

TEST_F(TroopsFactoryTest, PacksOfTheFutureWaitInTheirOwnQueue) {
    Start(Claimed);
    // The group and the queue number together give the id that StartNextOrder needs.
    const auto queue = TroopsFactoryWrapper::GetGroupId(*StaticData::GetObjectType(FutureInfantry), 1);
    EXPECT_TRUE(Add(FutureInfantry, 25, 1));
    // The tanks share queue 1 with the infantry of the future, so they wait there. In queue 2 they
    // start immediately.
    EXPECT_FALSE(Add(FutureTanks, 5, 1));
    EXPECT_TRUE(Add(FutureTanks, 5, 2));
    EXPECT_EQ(Orders(), "#1: 10 of 10001 in training, #2: 10 of 10001, #3: 5 of 10001, #4: 5 of 10002, "
                        "#5: 5 of 10002 in training");
    Order(1)->PendingCount = 0;
    Order(1)->ConstructionInfo->Finish();
    EXPECT_FALSE(Add(FutureInfantry, 10, 1));  // the order waits until the player claims the trained troops
    Claim(1);
    EXPECT_EQ(AppModel::EditUser().Troops().Factory().StartNextOrder(queue)->Id, 2);
}

TEST_F(TroopsFactoryTest, WithoutAFactoryNothingIsTrained) {
    Start(Claimed);
    // With the feature on, these types are refused, although they can be ordered without it.
    EXPECT_THROW(Add(Trap, 1), InvalidOperationException);
    EXPECT_THROW(Add(Tanks, 1), InvalidOperationException);
}

TEST_F(TroopsFactoryTest, TellsTheTimeOfAWholeOrder) {
    // Six of ten soldiers are ready. The seventh began 40 seconds ago and needs another 20.
    const char* const orders =
        R"({"Id":1,"TypeId":1,"TotalCount":10,"PendingCount":4,
            "ConstructionInfo":{"ConstructionStartTime":3560000,"ConstructionFinishTime":3620000}},
           {"Id":2,"TypeId":1,"TotalCount":4,"PendingCount":4,"ConstructionInfo":{}})";
    Start("", orders);
    const auto user = AppModel::ReadUser();
    const auto& factory = user.Troops().Factory();
    const auto running = factory.GetOrder(1), waiting = factory.GetOrder(2);
    // Adding 0.5 rounds to the nearest second. A missing time becomes -1, which can't be mistaken
    // for a duration here.
    const auto seconds = [](const auto& time) { return time ? static_cast<int>(time->TotalSeconds() + 0.5) : -1; };
    // 20 seconds for the current soldier and 3 * 60 for those after it.
    EXPECT_EQ(seconds(factory.GetOrderTotalTimeLeft(running, false)), 200);
    // 400 of 600 seconds are 66.7 percent, and the fraction is cut off.
    EXPECT_EQ(factory.GetOrderTotalProgress(running), 66);
    // The start of the whole order is counted back from now: six finished soldiers take 360
    // seconds and the current one 40.
    EXPECT_EQ(seconds(std::optional(Now - *factory.GetOrderTotalStartTime(running))), 400);
    EXPECT_EQ(seconds(factory.GetOrderTotalTimeLeft(waiting, false)), 240);
    // An order that hasn't started has no progress, which differs from a progress of 0.
    EXPECT_FALSE(factory.GetOrderTotalProgress(waiting));
    // Orders of a queue run one after another, so their times add up: 200 + 240.
    EXPECT_EQ(seconds(std::optional(factory.GetGroupQueueTime(0))), 440);
    // The running order is passed second, so the result comes from its shorter time and not from
    // its position.
    EXPECT_EQ(factory.GetOrderWithMinimalTotalTimeLeft({waiting, running}), running);
}

}
}
