/*
 * Checks which reminders the game plans on an Android device, and when. The fixture replaces the
 * device with a scripted one that records each call as text in `calls`. Some tests schedule a
 * single notification and look at the recorded call. The others sign in with a certain state, let
 * the manager update, and compare the reminders that Planned derives from all calls so far. The
 * same manager lives through a whole test, so each new state also has to cancel what the previous
 * one had planned.
 */
#include <map>

#include "base/text/Format.h"
#include "core/Locator.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/StaticData.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/messages/EngineNotificationData.h"
#include "model/messages/NotificationTypeId.h"
#include "model/messages/NotificationWrapper.h"
#include "model/notifications/LocalNotification.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/EventSources.h"
#include "model/player/NEvent.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "net/ServerTimeManager.h"
#include "platform/DeviceFixture.h"
#include "platform/notifications/NativeLocalNotification.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/settings/SettingsManager.h"
#include "support/HeldThreads.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

using enum NotificationTypeId;

// The class must be registered under exactly this name, by which the calls to the device find it.
constexpr char Api[] = "com.orvandi.notifications.local.LocalNotificationsApi";

/// The server's clock is a day ahead of the device's.
class LocalNotificationsTest : public PlayerFixture, public ScriptedDevice {
protected:
    // The classes, the configuration and the player come first, because the manager is initialized
    // against them. Calls made by the initialization are dropped, so the tests start with an empty
    // record. Since the player is already signed in, a test with another state has to stop the
    // model first.
    LocalNotificationsTest() {
        AddClass(Api);
        AddClass("android.app.Activity");
        Configure(
            R"("SceneObjectTypes":[],"NotificationsData":{"DisabledNotificationTypeIds":[104]},"NoviceUserDays":3,
               "NoviceUserLevel":5)");
        AppModel::ServerTime().SetUtcNow(now);
        // Notifications about new troops have no sound. Those about skills are switched off.
        SignIn(R"({"EngineNotificationData":{"NotificationSettings":{"103":1,"102":2}}})");
        manager->Initialize();
        calls.clear();
    }

    /// Returns true if the notification was sent to the device.
    bool Schedule(NotificationTypeId typeId, double minutes, int64_t objectId = 0) {
        // Older calls are cleared, so any call that remains comes from this one notification. The
        // minutes count from the server's time.
        calls.clear();
        manager->Schedule(New<LocalNotification>(typeId, now.AddMinutes(minutes), objectId));
        return !calls.empty();
    }

    /// Returns the notifications that are planned on the device. Each one consists of the key of its text and the
    /// minutes until it appears, such as "notification-local-skill 60".
    String Planned() {
        // Takes the recorded calls and leaves the record empty, so a call is evaluated once. The
        // map stays, and the result covers everything since the start of the test. Anyone who
        // wants to look at `calls` has to do so before.
        for (const auto& call : std::exchange(calls, {})) {
            auto argument = call.substr(call.find(' ') + 1);
            if (call.starts_with("Cancel")) {
                // A cancellation carries a bare number. Any other text after the space would make
                // stoi throw.
                planned.erase(std::stoi(argument));
                continue;
            }
            // A single notification arrives as an object and several as an array. Wrapping the
            // object lets one parser read both.
            if (call.starts_with("Schedule {")) argument = "[" + argument + "]";
            // The id is the key, so planning an id again replaces its entry, as when a reminder
            // moves. The division drops the fraction: 15 seconds become 0 minutes.
            for (const auto& each : JsonMain::FromJsonStr<List<Ref<NativeLocalNotification>>>(argument))
                planned[each->Id] = Format("{0} {1}", each->Message, each->DeltaSeconds / 60);
        }
        auto texts = List<String>::New();
        // The map is sorted by id, so the expected texts follow the ids and not the times.
        for (const auto& [id, text] : planned) texts.Add(text);
        return String::Join(", ", texts);
    }

    std::map<int32_t, String> planned;  // by id
    // Members are created in this order and destroyed in reverse. The threads, the clock and the
    // folder are therefore ready before the manager is requested, and outlive its reference.
    const Ref<HeldThreads> threads = New<HeldThreads>();
    const Using<HeldThreads> usingThreads{threads};
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<IClock> usingClock{clock};
    TestFolder folder;
    const DateTime now = DateTime(2020, 1, 2, 12);
    const Ref<ILocalNotificationManager> manager = Service<ILocalNotificationManager>();
};

TEST_F(LocalNotificationsTest, TellsTheDeviceByItsOwnClock) {
    // The object's id has bit 18 set, but only its 5 reaches the notification's id: 1073741829 is
    // 0x40000005, where the high bit marks the kind. "rt" counts seconds from the year 1 and is
    // 12:01 on January 1, a minute after the device's time, although `now` is January 2. "ds" is
    // the delay of 60 seconds, which is the same for both clocks.
    ASSERT_TRUE(Schedule(BuildingFinished, 1, 0x40005));
    EXPECT_EQ(calls[0],
              R"(Schedule {"i":1073741829,"s":1,"t":"notification-local-title",)"
              R"("m":"notification-local-buildingFinished","bn":0,"rt":63713476860,"ds":60,"ti":100,"cli":-1})");
    // Without sound, the notification is still sent, with "s" set to 0. A type that the player
    // switched off isn't sent at all.
    ASSERT_TRUE(Schedule(TroopsFinished, 1));
    EXPECT_NE(calls[0].find(R"("s":0)"), std::string::npos);
    EXPECT_FALSE(Schedule(SkillFinished, 1));
    EXPECT_FALSE(Schedule(DailyQuestFinished, 1));  // The configuration disables this type.
    // 0.01 minutes are 0.6 seconds, which is too soon to plan. A time in the past is refused as
    // well.
    EXPECT_FALSE(Schedule(BuildingFinished, 0.01));
    EXPECT_FALSE(Schedule(BuildingFinished, -5));
}

TEST_F(LocalNotificationsTest, KeepsRemindersOfAKindApart) {
    // Reminders of this kind need 10 minutes between them: 69 is only 9 after 60, and 70 is
    // enough. A refused reminder leaves no trace, so object 2 can try again.
    EXPECT_TRUE(Schedule(ResourceBoostExpired, 60, 1));
    EXPECT_FALSE(Schedule(ResourceBoostExpired, 69, 2));
    EXPECT_TRUE(Schedule(ResourceBoostExpired, 70, 2));
    // The first reminder can move, even after a restart.
    manager->Initialize();
    // Object 1 already has a reminder, so it may move to 65, although object 2 follows at 70.
    // Object 3 is new, and 58 is only 7 minutes before 65.
    EXPECT_TRUE(Schedule(ResourceBoostExpired, 65, 1));
    EXPECT_FALSE(Schedule(ResourceBoostExpired, 58, 3));
    // The time in the cancelled notification doesn't matter, since type and object make up the id:
    // 8388609 is 0x800001, the mark of the kind plus object 1.
    manager->Cancel(New<LocalNotification>(ResourceBoostExpired, now, 1));
    EXPECT_EQ(calls.back(), "Cancel 8388609");
    // After the cancellation, the nearest reminder is at 70, 12 minutes away, so 58 is accepted
    // now.
    EXPECT_TRUE(Schedule(ResourceBoostExpired, 58, 3));
}

TEST_F(LocalNotificationsTest, NeverStandsInTheWay) {
    // The stored list of planned notifications breaks off in the middle. Initializing has to get
    // over this, and planning must work afterwards.
    folder.Preferences->SetString("LocalNotificationsManager_PlannedNotifications", "[{\"i\":");
    manager->Initialize();
    EXPECT_TRUE(Schedule(BuildingFinished, 1));

    // From here on, each call to the device throws. Neither planning nor initializing may pass the
    // exception on, because reminders must not stop the game.
    device->SetClass(Api, New<DeviceObject>(
                              [](const String&, std::span<const Value>) -> Value { throw DeviceException("broken"); }));
    EXPECT_NO_THROW(manager->Schedule(New<LocalNotification>(BuildingFinished, now.AddMinutes(1))));
    EXPECT_NO_THROW(manager->Initialize());
}

/// Each of the troops takes a minute. The order 7 is in training, and the order 8 waits.
TEST_F(LocalNotificationsTest, TellsWhenAShortenedOrderEnds) {
    // This replaces the fixture's configuration, so no type is disabled here.
    Configure(R"("SceneObjectTypes":[{"Id":1,"TroopsInfo":{"GroupId":0},
        "SaleableInfo":{"LevelInfos":[{"ConstructionSeconds":60}]}}],"NotificationsData":{})");
    // A boost of 90 seconds is taken off the whole order: 10 * 60 - 90 = 510 seconds for order 7,
    // and 5 * 60 - 90 = 210 for order 8. Order 8 thus counts from now and not from the end of
    // order 7.
    const struct {
        int64_t OrderId;
        int Seconds;
    } cases[] = {{7, 9 * 60 - 30}, {8, 4 * 60 - 30}};
    for (const auto& [orderId, seconds] : cases) {
        // Each case signs in again, so the boost of order 7 is gone when order 8 gets its own.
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
        // The boost takes effect when the event is processed. The update has to come after that to
        // see the new times.
        EventSources::TroopsOrders(user, now)->Process(user, now);
        manager->Update(user);
        ASSERT_EQ(calls.size(), 1);
        // One call can contain several reminders, so the right one is found by its id. The comma
        // after the number keeps 7 from matching a longer number that starts alike.
        const auto at = calls[0].find(Format(R"("i":{0},)", LocalNotificationFlags::TroopsFlag | orderId).View());
        ASSERT_NE(at, std::string::npos) << calls[0];
        // The search starts at the id found above, because "ds" follows "i" within a notification.
        // From the beginning of the text, it could find the delay of another order.
        const String time = calls[0].substr(calls[0].find("\"ds\":", at));
        EXPECT_TRUE(time.StartsWith(Format(R"("ds":{0},)", seconds))) << calls[0];
    }
}

TEST_F(LocalNotificationsTest, AsksThePlayerToComeBack) {
    const auto signIn = New<SignInResultDto>();
    signIn->SignInParameters = List<String>::New();
    AppModel::Settings().SetFeatures(New<FeatureSettings>(*signIn));
    // Signs in with a state and returns how many notifications the first call contains. The calls
    // are cleared after initializing, so only ScheduleNotifications is counted, and at(0) throws
    // if it sent nothing.
    const auto plan = [&](const char* state) {
        AppModel::Stop();
        SignIn(state);
        manager->Initialize();
        calls.clear();
        manager->ScheduleNotifications(AppModel::ReadUser());
        int count = 0;
        // The increment moves past the last match, or else the same one would be found forever.
        for (size_t at = 0; (at = calls.at(0).find("\"i\":", at)) != std::string::npos; ++at) ++count;
        return count;
    };
    // 1577966400000 is `now`.
    EXPECT_EQ(plan(R"({"NormalizationTime":1577966400000,"CommonData":{"RegistrationTime":1577966400000}})"), 6);
    // This player registered long before the 3 days of NoviceUserDays. The four invitations to
    // return remain, and the two reminders about the protection of beginners are missing.
    EXPECT_EQ(plan(R"({"NormalizationTime":1577966400000,"CommonData":{"RegistrationTime":1500000000000}})"), 4);
}

/// Each case contains a part of the player's state, and the notification that is planned for it. WORK stands for a
/// construction that ends in an hour.
TEST_F(LocalNotificationsTest, FollowThePlayersState) {
    // Without this feature, the last case would have no reason to expect a reminder about gifts.
    SetFeatures({"gifts_local_notification_enabled"});
    Configure(
        R"("SceneObjectTypes":[{"Id":1,"TroopsInfo":{"GroupId":0},
               "SaleableInfo":{"LevelInfos":[{"ConstructionSeconds":60}]}}],
           "NotificationsData":{},
           "DailyQuestData":{"RefreshesNumberPerDay":3,"RefreshDelayHours":2,"MaximumClosedQuests":9},
           "ResourceMiningBoostTypes":[{"BoostTypeId":5,"Percentage":25,"Price":{"GoldMoney":10},"Period":24}])");
    // Some times need arithmetic. An order of 10 whose first unit is ready in 60 minutes ends
    // after 9 more, at 69. With the acceleration, 600 units follow at one second each, which makes
    // 70. One refresh today plus a delay of 2 hours gives 120, and gifts return at midnight, 720
    // minutes after noon. Two conversions share one reminder at the later end. A boost that renews
    // itself gets none, with 15 gold for a price of 10.
    const struct {
        std::string State;
        const char* Reminder;
    } cases[] = {
        {R"("Sector":{"SectorScene":{"SceneObjects":[{"Id":1,"BuildingInfo":{},WORK}]}})",
         "notification-local-buildingFinished 60"},
        // An ally has shortened the construction by half an hour.
        {R"("Sector":{"SectorScene":{"SceneObjects":[{"Id":1,"BuildingInfo":{},
                "ConstructionInfo":{"ConstructionStartTime":0,"ConstructionFinishTime":IN_HALF_AN_HOUR}}]}})",
         "notification-local-buildingFinished 30"},
        {R"("Sector":{"SectorScene":{"SceneObjects":[{"Id":1,"BuildingInfo":{"Broken":true},WORK}]}})", ""},
        {R"("TechnologyCenter":{"ResearchedTechnologies":[{"TypeId":1,"TechnologyInfo":{},WORK}]})",
         "notification-local-research 60"},
        {R"("InventoryData":{"InventoryItemsById":{"1":{"Id":1,"InventoryItemInfo":{},WORK}}})",
         "notification-local-inventoryUpgradeFinished 60"},
        {R"("ExternalSlotsData":{"BuildingsData":{"Buildings":[{"Id":1,WORK}]}})",
         "notification-local-externalBuildingFinished 60"},
        {R"("ExternalSlotsData":{"BuildingsData":{"Buildings":[{"Id":1,"IsBroken":true,WORK}]}})",
         "notification-local-externalBuildingRevived 60"},
        {R"("ExternalSlotsData":{"BuildingsData":{"Buildings":[{"Id":1,"IsDeploying":true,WORK}]}})",
         "notification-local-externalBuildingDeployed 60"},
        {R"("SkillData":{"Skills":[{"TypeId":1,WORK}]})", "notification-local-skill 60"},
        {R"("DragonData":{"Abilities":[{"TypeId":1,WORK}]})", "notification-ability-finished 60"},
        {R"("DragonData":{"Abilities":[{"TypeId":1,"ConstructionInfo":{}}],"ActivationFinishTime":IN_AN_HOUR})",
         "notification-dragon-expired 60"},
        {R"("ResourcesConversionData":{"CurrentJobs":[{"ConversionFinishTime":IN_AN_HOUR},
                {"ConversionFinishTime":IN_HALF_AN_HOUR}]})",
         "notification-ResourcesConversion 60"},
        {R"("ConstructionData":{},"TroopsData":{"TroopsFactory":{"Orders":[{"Id":1,"TypeId":1,"TotalCount":10,
                "PendingCount":10,WORK},{"Id":2,"TypeId":1,"TotalCount":5,"PendingCount":5,"ConstructionInfo":{}}]}})",
         "notification-local-troops 69"},
        // The training of a unit takes 0.3 seconds, which is rounded up to a whole second.
        {R"("ConstructionData":{"TroopsAcceleration":{"1":19900}},"TroopsData":{"TroopsFactory":{"Orders":[
                {"Id":1,"TypeId":1,"TotalCount":601,"PendingCount":601,WORK}]}})",
         "notification-local-troops 70"},
        {R"("TroopsData":{"TiersLevelInfo":{"1":{WORK}}})", "notification-local-troopstier-finished 60"},
        {R"("WorldData":{"Units":[{"UnitId":1,"OwnerUserId":5,"StateMovingForward":{"ArrivalTime":IN_AN_HOUR}},
                {"UnitId":2,"OwnerUserId":6,"TargetUserId":5,"StateMovingForward":{"ArrivalTime":IN_HALF_AN_HOUR}}]})",
         "noification-unit-arrival 60"},
        {R"("WorldData":{"Units":[{"UnitId":1,"OwnerUserId":5,
                "StateMovingForward":{"ArrivalTime":IN_AN_HOUR,"Cancelling":true}}]})",
         ""},
        {R"("WorldData":{"NextAvailableRobberyDate":IN_AN_HOUR})", "notification-RobberyAvailable 60"},
        {R"("EffectData":{"EffectItems":[{"TypeId":3,"ActiveState":{"StateOrderId":100,"Until":IN_AN_HOUR}}]})",
         "notification-troopsAutoHideExpired 60"},
        {R"("EffectData":{"EffectItems":[{"TypeId":3,"ActiveState":{"StateOrderId":100,"Until":IN_AN_HOUR},
                "NextState":{}}]})",
         ""},
        {R"("ConstructionData":{"ResourceMiningBoosts":[{"TypeId":5,"BoostPercentage":25,"Until":IN_AN_HOUR}]})",
         "noification-resourceBoost-expired 60"},
        {R"("ConstructionData":{"ResourceMiningBoosts":[{"TypeId":5,"BoostPercentage":25,"Until":IN_AN_HOUR}],
                "ResourceMiningBoostAutoRenewalMoney":true})",
         ""},
        {R"("ConstructionData":{"ResourceConsumptionBonusBoosts":[{"TypeId":9,"Until":IN_AN_HOUR}]})",
         "noification-resourceConsumptionBoost-expired 60"},
        {R"("QuestData":{"OpenedStates":[{"QuestId":1,"StateId":5,"TimeDeadline":IN_AN_HOUR}]})",
         "notification-local-dailyQuest 60"},
        {R"("QuestData":{"OpenedStates":[],"DailyData":{"LastRefreshTime":NOW,"RefreshesNumber":1}})",
         "notification-DailyQuestsRefresh 120"},
        {R"("UserSessionChestData":{"NextChestFinishTime":IN_AN_HOUR})", "notification-chest-award 60"},
        {R"("StatsData":{"FreeGifts":{"AcceptedToday":10}})", "notification-gifts-available 720"},
    };
    for (const auto& [members, reminder] : cases) {
        // The account is needed in all cases, so it is added here. StatsData is added only if the
        // case has none of its own, which avoids a duplicate key.
        String state = R"({"Account":{"Resources":{"GoldMoney":15}},)" + members;
        if (!state.Contains("StatsData")) state = state + R"(,"StatsData":{})";
        // WORK has to be replaced first, because its text contains IN_AN_HOUR. The numbers are an
        // hour and half an hour after `now`, in milliseconds.
        state = (state + "}")
                    .Replace("WORK", R"("ConstructionInfo":{"ConstructionStartTime":0,
                                 "ConstructionFinishTime":IN_AN_HOUR})")
                    .Replace("IN_AN_HOUR", "1577970000000")
                    .Replace("IN_HALF_AN_HOUR", "1577968200000")
                    .Replace("NOW", "1577966400000");
        AppModel::Stop();
        SignIn(state.CStr());
        // The quest must be known before the update, since the state refers to it only by its id
        // 1.
        AppModel::EditUser().Quests().Update(FromNames<List<Ref<const Quest>>>(R"([{"Id":1,"CategoryId":140}])"));
        manager->Update(AppModel::ReadUser());
        // The map still holds the reminder of the previous case, so an exact match also proves
        // that the update cancelled it. This is what the cases with an empty text rely on.
        EXPECT_EQ(Planned(), reminder) << members;
        // Planned has emptied the record, so any call found now comes from this second update.
        // Repeating an update must not bother the device.
        manager->Update(AppModel::ReadUser());
        EXPECT_EQ(calls, std::vector<std::string>()) << "Nothing has changed: " << members;
    }
}

TEST_F(LocalNotificationsTest, ForgetWorkThatEndsEarly) {
    AppModel::Stop();
    SignIn(R"({"Account":{},"StatsData":{},"SkillData":{"Skills":[
        {"TypeId":1,"ConstructionInfo":{"ConstructionFinishTime":1577966415000}},
        {"TypeId":2,"ConstructionInfo":{"ConstructionFinishTime":1577970000000}}]}})");
    manager->Update(AppModel::ReadUser());
    // Both skills have their own entry. The first one ends in 15 seconds, which is still enough to
    // plan, and shows as 0 minutes.
    EXPECT_EQ(Planned(), "notification-local-skill 0, notification-local-skill 60");
    {
        const auto user = AppModel::EditUser();
        // Skill 1 is finished at once, and skill 2 now ends in half a second, which is too soon
        // for a reminder. Both entries must go. The block releases the edit guard before the
        // update reads the player.
        user.Skills().Get(1)->ConstructionInfo->Finish();
        user.Skills().Get(2)->ConstructionInfo->ConstructionFinishTime = now.AddSeconds(0.5);
    }
    // Only developers call `Schedule`. Updates don't cancel the notification.
    manager->Schedule(New<LocalNotification>(BuildingFinished, now.AddSeconds(15)));
    manager->Update(AppModel::ReadUser());
    // The update cancels the two skills, which it had planned itself, and leaves the building
    // alone.
    EXPECT_EQ(Planned(), "notification-local-buildingFinished 0");
}

TEST_F(LocalNotificationsTest, FollowTheSettings) {
    // Signs in with the given level. The player registers exactly at `now`, so the days of
    // protection count from the same time as the reminders.
    const auto signIn = [](const char* level) {
        if (AppModel::IsActive()) AppModel::Stop();
        const String state =
            R"({"NormalizationTime":1577966400000,"CommonData":{"RegistrationTime":1577966400000},
                "Account":{"Level":LEVEL},"StatsData":{},"EngineNotificationData":{},
                "SkillData":{"Skills":[{"TypeId":1,"ConstructionInfo":{"ConstructionFinishTime":1577970000000}}]}})";
        SignIn(state.Replace("LEVEL", level).CStr());
    };
    // Saves one setting and plans everything again, as happens when the player changes it. The
    // guard ends with the call, so the checks can read the player afterwards.
    const auto plan = [&](NotificationState skills) {
        auto user = AppModel::EditUser();
        user.Notifications().SavePushSettings({{static_cast<int32_t>(SkillFinished), skills}});
        manager->PlanAgain(user);
    };
    // The minutes are whole days: 2880 is 2 * 1440, and 40320 is 28 * 1440.
    const String invitations =
        "notification-2-day 2880, notification-3-day 4320, notification-7-day 10080, notification-28-day 40320";
    // The protection lasts 3 days, or 4320 minutes. The reminders come a day before its end, at
    // 2880, and an hour before it, at 4260.
    const String protection =
        ", notification-NoviceProtection1DaysLeft 2880, notification-NoviceProtection1HourLeft 4260";
    signIn("5");
    plan(NotificationState::EnabledWithoutSound);
    // This must stand before Planned, which empties `calls`.
    EXPECT_NE(calls.back().find(R"("s":0)"), std::string::npos);
    EXPECT_EQ(Planned(), invitations + protection + ", notification-local-skill 60");
    // Only the reminder about the skill disappears. Those about returning and protection don't
    // depend on this setting.
    plan(NotificationState::Disabled);
    EXPECT_EQ(Planned(), invitations + protection);

    // The protection of beginners ends at level 6.
    signIn("6");
    plan(NotificationState::Enabled);
    EXPECT_EQ(Planned(), invitations + ", notification-local-skill 60");
    // During the logout, the model's thread can still call Update(). This must not plan the notifications again.
    manager->CancelAll();
    GameCmdCoordinator::SetStartBlocked(true);
    manager->Update(AppModel::ReadUser());
    // The block is set through a static function and doesn't belong to the fixture, so it has to
    // be lifted here for the tests that follow.
    GameCmdCoordinator::SetStartBlocked(false);
    EXPECT_EQ(Planned(), "");
}

}
}
