/*
 * Checks which notifications a player gets, and when. Some tests put notifications into the queue
 * themselves and take them out again; others pass units, settings or quests and look at what the
 * wrapper makes of them. Dequeue returns null when nothing waits, which is how the tests show that
 * something was dropped or held back. Order matters for side notifications, which come out only
 * with a flush that follows them.
 */
#include "model/messages/NotificationWrapper.h"

#include "model/army/Unit.h"
#include "model/army/UnitNotifications.h"
#include "model/messages/EngineNotificationData.h"
#include "model/quests/QuestNotifications.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/Quest.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class NotificationWrapperTest : public PlayerFixture {
protected:
    /// Returns a name for the type of the notification about the arrival of this unit.
    static std::string Arrived(const char* unit) {
        const auto user = AppModel::ReadUser();
        const auto told = user.Notifications().GetUnitArrivedNotification(FromNames<Unit>(unit));
        if (!told) return "nothing";
        if (told.Is<ReinforcementArrivedToTargetNotification>()) return "helps";
        if (told.Is<TradingUnitReturnedNotification>()) return "trade";
        if (told.Is<MineResourcesCollectedNotification>()) return "mine";
        // A type that is not listed gives "?", so it cannot be mistaken for the case without a
        // notification.
        return told.Is<UnitReturnedBackNotification>() ? "back" : "?";
    }
};

TEST_F(NotificationWrapperTest, TellsOfASimulatedStretchOnce) {
    SignIn(R"({"NormalizationTime": 1000})");
    auto user = AppModel::EditUser();
    auto& notifications = user.Notifications();
    notifications.SetNormalizationTime(DateTime::FromUnixMilliseconds(5000));
    // The earlier time must not move the limit back. With the limit still at 5000, the
    // notification for 5000 counts as told and is dropped, and the one for 5001 gets through. A
    // limit of 2000 would let both in.
    notifications.SetNormalizationTime(DateTime::FromUnixMilliseconds(2000));
    const auto late = New<UnitReturnedBackNotification>();
    notifications.Enqueue(New<UnitReturnedBackNotification>(), DateTime::FromUnixMilliseconds(5000));
    notifications.Enqueue(late, DateTime::FromUnixMilliseconds(5001));
    EXPECT_EQ(notifications.Dequeue(), late);
    EXPECT_FALSE(notifications.Dequeue());
}

TEST_F(NotificationWrapperTest, OnlyHelpThatHasArrivedIsTold) {
    SignIn("{}");
    auto user = AppModel::EditUser();
    const auto update = [&](const char* received) {
        const auto sent = FromNames<Unit>(
            R"({"UnitId":1,"OwnerUserId":1,"TargetUserId":2,"StateMovingForward":{"ArrivalTime":9000},
                "TroopsPayload":{"Order":5}})");
        // The state before is a unit on its way, and the received unit is the state after. The
        // notification comes from comparing the two, so each call starts from a fresh unit.
        sent->Update(user, FromNames<Unit>(received));
        return user.Notifications().Dequeue();
    };
    EXPECT_FALSE(update(
        R"({"UnitId":1,"OwnerUserId":1,"TargetUserId":2,"StateMovingBack":{"ArrivalTime":9000},
            "TroopsPayload":{"Order":5}})"));  // The unit was called back.
    EXPECT_TRUE(update(
        R"({"UnitId":1,"OwnerUserId":1,"TargetUserId":2,"StateInTargetSector":{},"TroopsPayload":{"Order":5}})"));
}

TEST_F(NotificationWrapperTest, HoldsSideNotificationsBack) {
    SignIn("{}");
    Watch("added", AppModel::ReadUser().Notifications().NotificationAdded);
    {
        auto user = AppModel::EditUser();
        // A flush releases only what is already held. It does not open the way for the two
        // notifications below, so the queue stays empty.
        user.Notifications().FlushSideNotifications();
        user.Notifications().EnqueueSide(New<TradingUnitReturnedNotification>());
        user.Notifications().EnqueueSide(New<UnitReturnedBackNotification>());
        EXPECT_FALSE(user.Notifications().Dequeue());
    }
    EXPECT_TRUE(Raised().empty());
    {
        auto user = AppModel::EditUser();
        user.Notifications().FlushSideNotifications();
        // The second flush finds nothing left to release, so each notification comes out once, in
        // the order in which it was added.
        user.Notifications().FlushSideNotifications();
        EXPECT_TRUE(user.Notifications().Dequeue().Is<TradingUnitReturnedNotification>());
        EXPECT_TRUE(user.Notifications().Dequeue().Is<UnitReturnedBackNotification>());
        EXPECT_FALSE(user.Notifications().Dequeue());
    }
    // Two notifications were released, but the event is raised once.
    EXPECT_EQ(Raised(), std::vector<std::string>{"added"});
}

TEST_F(NotificationWrapperTest, AGroupIsAsQuietAsItsQuietestType) {
    Configure(
        R"("SceneObjectTypes":[],
           "NotificationsData":{"NotificationSettings":{
               "1":{"NotificationTypes":[10,11]},"2":{"NotificationTypes":[12]}}})");
    SignIn("{}");
    auto user = AppModel::EditUser();
    auto& notifications = user.Notifications();
    EXPECT_TRUE(notifications.IsEnabled());
    EXPECT_EQ(notifications.GetStateForGroup(1), NotificationState::Enabled);
    notifications.SavePushSettings({{11, NotificationState::EnabledWithoutSound}, {12, NotificationState::Disabled}});
    // Type 10 has no setting and counts as enabled, type 11 is without sound, and the quieter of
    // the two decides. Group 3 is not configured at all and is enabled too.
    EXPECT_EQ(notifications.GetStateForGroup(1), NotificationState::EnabledWithoutSound);
    EXPECT_EQ(notifications.GetStateForGroup(2), NotificationState::Disabled);
    EXPECT_EQ(notifications.GetStateForGroup(3), NotificationState::Enabled);
    notifications.SaveInGameSettings({{NotificationWrapper::AllDisabled, true}});
    EXPECT_FALSE(notifications.IsEnabled());
}

TEST_F(NotificationWrapperTest, TellsOnlyOfArrivalsThatMatter) {
    // The player is user 5, so the owner and the target in each unit below tell whether it is the
    // player's own.
    SignIn("{}", 5);
    EXPECT_EQ(Arrived(R"({"OwnerUserId":5,"TargetUserId":7,"StateMovingForward":{},"TroopsPayload":{"Order":5}})"),
              "helps");
    // The same order in the other direction: help that others send to the player is not told here.
    EXPECT_EQ(Arrived(R"({"OwnerUserId":7,"TargetUserId":5,"StateMovingForward":{},"TroopsPayload":{"Order":5}})"),
              "nothing");
    EXPECT_EQ(Arrived(R"({"OwnerUserId":5,"TargetUserId":7,"StateMovingForward":{},"TroopsPayload":{"Order":1}})"),
              "nothing");
    EXPECT_EQ(Arrived(R"({"OwnerUserId":7,"TargetUserId":5,"StateMovingBack":{},"TroopsPayload":{"Order":1}})"),
              "nothing");
    EXPECT_EQ(Arrived(R"({"OwnerUserId":5,"TargetUserId":7,"StateMovingBack":{},"TroopsPayload":{"Order":1}})"),
              "back");
    // The return of the player's own unit is told for order 1 but not for order 7.
    EXPECT_EQ(Arrived(R"({"OwnerUserId":5,"TargetUserId":7,"StateMovingBack":{},"TroopsPayload":{"Order":7}})"),
              "nothing");
    // This unit also returns to the player, but it brings resources from a target with a negative
    // id, and that gives a notification of its own.
    EXPECT_EQ(
        Arrived(
            R"({"OwnerUserId":5,"TargetUserId":-7,"StateMovingBack":{},
                "TroopsPayload":{"Order":3,"Resources":{"Money":1}}})"),
        "mine");
}

TEST_F(NotificationWrapperTest, DailyQuestsBelongTogetherByTheirKind) {
    SignIn("{}");
    const auto user = AppModel::EditUser();
    const auto told = [&](int32_t id, std::optional<DailyQuestKind> kind) {
        const auto quest = New<Quest>();
        quest->Id = id;
        // Quest 4 is the odd case: it is in the daily category but has no kind. Quest 3 has no
        // kind either and is not daily.
        quest->CategoryId = kind || id == 4 ? QuestCategoryId::Daily : QuestCategoryId::Construction;
        quest->DailyQuestKind = kind;
        // The quest has to be known first, because the state below refers to it only by its id.
        user.Quests().Update({quest});
        const auto state = New<QuestState>();
        state->QuestId = id;
        return user.Notifications().GetQuestCompletedNotification(user, state);
    };
    const auto kind = static_cast<DailyQuestKind>(1);
    const auto first = told(1, kind), second = told(2, kind), plain = told(3, {}), kindless = told(4, {});
    EXPECT_TRUE(first->HasSameType(user, second));
    EXPECT_FALSE(first->HasSameType(user, told(5, static_cast<DailyQuestKind>(2))));
    EXPECT_FALSE(first->HasSameType(user, plain));
    EXPECT_FALSE(plain->HasSameType(user, first));
    // A daily quest without a kind does not even match itself, so a missing kind never counts as a
    // common one.
    EXPECT_FALSE(kindless->HasSameType(user, kindless));
    EXPECT_FALSE(plain->HasSameType(user, nullptr));
}

}
}
