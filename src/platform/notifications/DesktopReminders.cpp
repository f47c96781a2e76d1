#include "platform/notifications/DesktopReminders.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "base/DateTime.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "core/settings/ProgramData.h"
#include "platform/notifications/NativeLocalNotification.h"
#include "services/accounts/AuthManager.h"
#include "services/settings/SettingsExtensions.h"
#include "services/settings/SettingsManager.h"
#include "system/Clock.h"
#include "system/Device.h"
#include "system/Files.h"
#include "system/OpenFile.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {

namespace {

constinit Logger Log("DesktopReminders");

constexpr char ArgumentsPerTimer[] = "22";  // in the list of GetTimerArguments()

/// The open cache folder. The game keeps it locked while its window is visible. Null while the window is minimised. Use
/// this only on the main thread.
std::shared_ptr<const OpenFile>& Lock() {
    static auto& lock = *new std::shared_ptr<const OpenFile>();
    return lock;
}

/// Returns the path of the file with the arguments for the timers.
String ArgumentsPath() { return JoinPath(System::Files().CacheFolder(), "reminders"); }

/// Prepares a text for the arguments of a systemd service. systemd would replace "$NAME" by the value of a variable.
String EscapeVariables(const String& text) { return text.Replace("$", "$$"); }

/// Returns the arguments with which systemd-run sets the timer for a notification. Each ends with a null character. At
/// the planned time, busctl sends the notification to the desktop.
std::string GetTimerArguments(const NativeLocalNotification& notification) {
    const int64_t time = notification.FinishTimeSeconds - DateTime::UnixEpochTicks / TimeSpan::TicksPerSecond;
    const String logo = std::filesystem::absolute(ProgramDataPath("Resources/Pictures/Logo.png").CStr()).string();
    // Desktops show the message as HTML.
    const auto message = notification.Message.Replace("&", "&amp;").Replace("<", "&lt;");
    const bool hasSound = notification.EnableSound != 0;
    const String arguments[] = {
        Format("--unit=vantrel-reminder-{0}", notification.Id),
        Format("--on-calendar=@{0}", time),
        "busctl",
        "--user",
        "--",
        "call",
        "org.freedesktop.Notifications",
        "/org/freedesktop/Notifications",
        "org.freedesktop.Notifications",
        "Notify",
        "susssasa{sv}i",  // the types of the values below
        "Vantrel",
        "0",  // doesn't replace another notification
        logo,
        notification.Title,
        message,
        "0",  // no buttons
        "1",  // one hint, which has a name, a type and a value
        hasSound ? "sound-name" : "suppress-sound",
        hasSound ? "s" : "b",
        hasSound ? "message" : "true",
        "-1",  // the desktop decides how long it shows the notification
    };
    std::string result;
    for (const auto& argument : arguments) {
        // `CStr` ends the text at its first null character. Otherwise a text from a server could add arguments.
        result += EscapeVariables(argument).CStr();
        result += '\0';
    }
    return result;
}

/// Carries out a call of the plugin. Changes the stored notifications of the current player, and writes the arguments
/// for their timers.
Value Call(const String& method, std::span<const Value> arguments) {
    using Notifications = List<Ref<NativeLocalNotification>>;
    auto notifications = Notifications::New();
    if (method == "Schedule")
        notifications.Add(JsonMain::FromJsonStr<NativeLocalNotification>(arguments[0].To<String>()));
    if (method == "ScheduleMultiple") notifications = JsonMain::FromJsonStr<Notifications>(arguments[0].To<String>());
    std::optional<int32_t> cancelledId;
    if (method == "Cancel") cancelledId = arguments[0].To<int32_t>();

    auto& settings = AppModel::Settings().Local;
    const auto key = "Reminders." + AppModel::Auth().GetPlayerKey();
    const int64_t now = System::Clock().UtcNow().Ticks() / TimeSpan::TicksPerSecond;
    if (const auto stored = SettingsExtensions::Get<Notifications>(settings, key, /*deleteIfBroken=*/true))
        for (const auto& old : stored) {
            const bool isReplaced = notifications.Any([&](const auto& added) { return added->Id == old->Id; });
            if (!isReplaced && old->Id != cancelledId && old->FinishTimeSeconds > now) notifications.Add(old);
        }
    settings.SetString(key, JsonMain::ToJsonStr(notifications));  // `LocalNotificationManager` saves the settings

    std::string timers;
    for (const auto& notification : notifications) timers += GetTimerArguments(*notification);
    System::Files().Write(ArgumentsPath(), timers);
    // The server's answer can change the notifications after the window was minimised. The service may already have
    // read the old file, so set all timers again. Start only one service for all changes in this frame.
    if (!Lock()) {
        SetPlayerAway(false);
        MainThread::Enqueue("DesktopReminders", [lock = Lock()] {
            const bool isStillAway = Lock() == lock;  // a new lock means that the player has come back
            if (isStillAway) SetPlayerAway(true);
        });
    }
    return {};
}

/// Starts a systemd service that sets the timers when the player is away. First, the service removes the old timers.
/// Then flock waits until the game unlocks the cache folder, which also happens if the game ends or crashes. Then xargs
/// starts systemd-run for each notification. The service has no name, because the previous one may not have ended yet.
void StartService() {
    const auto cacheFolder = EscapeVariables(System::Files().CacheFolder());
    const auto argumentsPath = EscapeVariables(ArgumentsPath());
    const char* const command[] = {
        "systemd-run", "--user", "--quiet", "--collect",
        "--property=ExecStartPre=systemctl --user stop vantrel-reminder-*.timer",
        "flock", cacheFolder.CStr(),
        "xargs", "--null", "--no-run-if-empty", "--max-args", ArgumentsPerTimer, "--arg-file", argumentsPath.CStr(),
        "systemd-run", "--user", "--quiet", "--collect", "--timer-property=AccuracySec=1s", nullptr};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t process;
    int status = posix_spawnp(&process, command[0], &actions, nullptr, const_cast<char* const*>(command), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (status == 0) waitpid(process, &status, 0);
    if (status != 0)
        Log.WarnFormat("There are no reminders while the player is away: systemd-run failed with {0}", status);
}

}

void StartReminders() {
    System::Device().SetClass("com.orvandi.notifications.local.LocalNotificationsApi", New<DeviceObject>(Call));
    SetPlayerAway(false);
}

void SetPlayerAway(bool isAway) {
    if (isAway) return Lock().reset();
    Lock() = std::make_shared<OpenFile>(System::Files().CacheFolder(), O_RDONLY | O_DIRECTORY, "lock");
    // The thread keeps the lock until the service has started, even if the player leaves again at once.
    System::Threads().Run([lock = Lock()] {
        flock(lock->Number, LOCK_EX);  // waits while the last service is still setting timers
        StartService();
    });
}

}
