#include "platform/notifications/DesktopReminders.h"

#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>

#include "platform/DeviceFixture.h"
#include "support/Await.h"
#include "support/PlayerFixture.h"
#include "system/FileAccess.h"

namespace vantrel {
namespace {

/// Takes the place of systemd. It starts the service at once, and writes the arguments of each timer to a file. The
/// file also has a line for each start of the service.
constexpr char SystemdRun[] = R"(#!/bin/sh
type=$4
shift 4
if [ "${type%%=*}" = --property ]; then
    echo service >>"${0%/*}/timers"
    "$@" &
else
    printf '%s|' "$@" >>"${0%/*}/timers"
    echo >>"${0%/*}/timers"
fi
)";

class DesktopRemindersTest : public PlayerFixture {
protected:
    static void Call(const char* method, const Value& argument = {}) {
        System::Device().Call("com.orvandi.notifications.local.LocalNotificationsApi", method, {argument});
    }

    static void Play(int64_t playerId) {
        if (AppModel::IsActive()) AppModel::Stop();
        SignIn("{}", playerId);
        Call("Initialize");
    }

    TestFolder folder;
    const Using<Device> usingDevice{New<Device>()};
};

TEST_F(DesktopRemindersTest, TheLastPlayerGetsRemindersWhileTheWindowIsMinimised) {
    WriteFile(folder.Path() + "/systemd-run", SystemdRun, Keeping::Replace);
    chmod((folder.Path() + "/systemd-run").CStr(), 0700);
    const std::string path = std::getenv("PATH");
    setenv("PATH", (std::string(folder.Path().View()) + ":" + path).c_str(), 1);
    StartReminders();

    // The times are January 1 of the years 2100 and 2020.
    Play(5);
    Call("Schedule", Value::Of(R"({"i":7,"s":0,"t":"--help","m":"$HOME <b>A & B\u0000C","rt":66238041600})"));
    Call("ScheduleMultiple", Value::Of(R"([{"i":8,"s":1,"t":"8","m":"8","rt":63713433600},
                                           {"i":9,"s":1,"t":"9","m":"9","rt":66238041600}])"));
    Play(6);
    Call("Schedule", Value::Of(R"({"i":7,"s":1,"t":"Other","m":"player","rt":66238041600})"));
    Play(5);
    Call("Schedule", Value::Of(R"({"i":10,"s":1,"t":"Title","m":"Text","rt":66238041600})"));
    Call("Cancel", Value::Of(9));
    SetPlayerAway(true);
    const auto timers = folder.Path() + "/timers";
    const auto read = [&] { return std::filesystem::exists(timers.CStr()) ? ReadFile(timers) : ""; };
    Await([&] { return std::ranges::count(read(), '\n') == 3; });  // the start of the service and two timers
    const auto firstTimers = read();
    // Three changes while the player is away. Only the first one removes a notification.
    for (const int32_t id : {10, 11, 12}) Call("Cancel", Value::Of(id));
    MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan::FromSeconds(10));
    Await([&] { return std::ranges::count(read(), '\n') == 5; });  // another start, and the remaining timer
    setenv("PATH", path.c_str(), 1);

    const std::string call =
        "|--on-calendar=@4102444800|busctl|--user|--|call|org.freedesktop.Notifications|/org/freedesktop/Notifications|"
        "org.freedesktop.Notifications|Notify|susssasa{sv}i|Vantrel|0|" +
        std::filesystem::absolute("data/Resources/Pictures/Logo.png").string();
    const auto other = "--unit=vantrel-reminder-7" + call +
                       "|--help|$$HOME &lt;b>A &amp; B|0|1|suppress-sound|b|true|-1|\n";
    EXPECT_EQ(firstTimers,
              "service\n--unit=vantrel-reminder-10" + call + "|Title|Text|0|1|sound-name|s|message|-1|\n" + other);
    EXPECT_EQ(read(), firstTimers + "service\n" + other)
        << "Changes while the player is away must set all timers again, but only once";
}

}
}
