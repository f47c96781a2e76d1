#include "base/text/Format.h"
#include "core/AppModelOf.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/StaticData.h"
#include "model/messages/NotificationTypeId.h"
#include "model/notifications/LocalNotification.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/player/EventSources.h"
#include "model/player/NEvent.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "net/ServerTimeManager.h"
#include "platform/DeviceFixture.h"
#include "services/settings/SettingsManager.h"
#include "support/HeldThreads.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

using enum NotificationTypeId;

constexpr char Api[] = "com.orvandi.notifications.local.LocalNotificationsApi";

/// The server's clock is a day ahead of the device's.
class LocalNotificationsTest : public PlayerFixture, public ScriptedDevice {
protected:
    LocalNotificationsTest() {
        AddClass(Api);
        AddClass("android.app.Activity");
        Configure(
            R"("SceneObjectTypes":[],"NotificationsData":{"DisabledNotificationTypeIds":[104]},"NoviceUserDays":3)");
        AppModel::ServerTime().SetUtcNow(now);
        // Notifications about new troops have no sound. Those about skills are switched off.
        SignIn(R"({"EngineNotificationData":{"NotificationSettings":{"103":1,"102":2}}})");
        manager->Initialize();
        calls.clear();
    }

    /// Returns true if the notification was sent to the device.
    bool Schedule(NotificationTypeId typeId, double minutes, int64_t objectId = 0) {
        calls.clear();
        manager->Schedule(New<LocalNotification>(typeId, now.AddMinutes(minutes), objectId));
        return !calls.empty();
    }

    const Ref<HeldThreads> threads = New<HeldThreads>();
    const Using<HeldThreads> usingThreads{threads};
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<IClock> usingClock{clock};
    TestFolder folder;
    const DateTime now = DateTime(2020, 1, 2, 12);
    const Ref<ILocalNotificationManager> manager = AppModelOf<ILocalNotificationManager>::Impl();
};

TEST_F(LocalNotificationsTest, TellsTheDeviceByItsOwnClock) {
    ASSERT_TRUE(Schedule(BuildingFinished, 1, 0x40005));
    EXPECT_EQ(calls[0],
              R"(Schedule {"i":1073741829,"s":1,"t":"notification-local-title",)"
              R"("m":"notification-local-buildingFinished","bn":0,"rt":63713476860,"ds":60,"ti":100,"cli":-1})");
    ASSERT_TRUE(Schedule(TroopsFinished, 1));
    EXPECT_NE(calls[0].find(R"("s":0)"), std::string::npos);
    EXPECT_FALSE(Schedule(SkillFinished, 1));
    EXPECT_FALSE(Schedule(DailyQuestFinished, 1));  // The configuration disables this type.
    EXPECT_FALSE(Schedule(BuildingFinished, 0.01));
    EXPECT_FALSE(Schedule(BuildingFinished, -5));
}

TEST_F(LocalNotificationsTest, KeepsRemindersOfAKindApart) {
    EXPECT_TRUE(Schedule(ResourceBoostExpired, 60, 1));
    EXPECT_FALSE(Schedule(ResourceBoostExpired, 69, 2));
    EXPECT_TRUE(Schedule(ResourceBoostExpired, 70, 2));
    // The first reminder can move, even after a restart.
    manager->Initialize();
    EXPECT_TRUE(Schedule(ResourceBoostExpired, 65, 1));
    EXPECT_FALSE(Schedule(ResourceBoostExpired, 58, 3));
    manager->Cancel(New<LocalNotification>(ResourceBoostExpired, now, 1));
    EXPECT_EQ(calls.back(), "Cancel 8388609");
    EXPECT_TRUE(Schedule(ResourceBoostExpired, 58, 3));
}

TEST_F(LocalNotificationsTest, NeverStandsInTheWay) {
    folder.Preferences->SetString("LocalNotificationsManager_PlannedNotifications", "[{\"i\":");
    manager->Initialize();
    EXPECT_TRUE(Schedule(BuildingFinished, 1));

    device->SetClass(Api, New<DeviceObject>(
                              [](const String&, std::span<const Value>) -> Value { throw DeviceException("broken"); }));
    EXPECT_NO_THROW(manager->Schedule(New<LocalNotification>(BuildingFinished, now.AddMinutes(1))));
    EXPECT_NO_THROW(manager->Initialize());
}

/// Each of the troops takes a minute. The order 7 is in training, and the order 8 waits.
TEST_F(LocalNotificationsTest, TellsWhenAShortenedOrderEnds) {
    Configure(R"("SceneObjectTypes":[{"Id":1,"TroopsInfo":{"GroupId":0},
        "SaleableInfo":{"LevelInfos":[{"ConstructionSeconds":60}]}}],"NotificationsData":{})");
    const struct {
        int64_t OrderId;
        int Seconds;
    } cases[] = {{7, 9 * 60 - 30}, {8, 4 * 60 - 30}};
    for (const auto& [orderId, seconds] : cases) {
        AppModel::Stop();
        SignIn(R"({"NormalizationTime":1577966400000,"Account":{"Resources":{}},"ConstructionData":{},"StatsData":{},
            "TroopsData":{"Troops":{},"TroopsFactory":{"Orders":[
            {"Id":7,"TypeId":1,"TotalCount":10,"PendingCount":10,
             "ConstructionInfo":{"ConstructionStartTime":1577966400000,"ConstructionFinishTime":1577966460000}},
            {"Id":8,"TypeId":1,"TotalCount":5,"PendingCount":5,"ConstructionInfo":{}}]}}})");
        auto user = AppModel::EditUser();
        const auto order = user.Troops().Factory().GetOrder(orderId);
        order->BoostTime = TimeSpan::FromSeconds(90);
        order->BoostNormalizationTime = now;
        calls.clear();
        EventSources::TroopsOrders(user, now)->Process(user, now);
        ASSERT_EQ(calls.size(), 2);  // The first call cancels the previous notification.
        EXPECT_NE(calls[1].find(Format(R"("i":{0},)", LocalNotificationFlags::TroopsFlag | orderId).View()),
                  std::string::npos);
        EXPECT_NE(calls[1].find(Format(R"("ds":{0},)", seconds).View()), std::string::npos) << calls[1];
    }
}

TEST_F(LocalNotificationsTest, AsksThePlayerToComeBack) {
    const auto signIn = New<SignInResultDto>();
    signIn->SignInParameters = List<String>::New();
    AppModel::Settings().SetFeatures(New<FeatureSettings>(*signIn));
    const auto plan = [&](const char* state) {
        AppModel::Stop();
        SignIn(state);
        manager->Initialize();
        calls.clear();
        manager->ScheduleNotifications(AppModel::ReadUser());
        int count = 0;
        for (size_t at = 0; (at = calls.at(0).find("\"i\":", at)) != std::string::npos; ++at) ++count;
        return count;
    };
    // 1577966400000 is `now`.
    EXPECT_EQ(plan(R"({"NormalizationTime":1577966400000,"CommonData":{"RegistrationTime":1577966400000}})"), 6);
    EXPECT_EQ(plan(R"({"NormalizationTime":1577966400000,"CommonData":{"RegistrationTime":1500000000000}})"), 4);
}

}
}
