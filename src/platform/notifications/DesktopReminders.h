#pragma once

namespace vantrel {

/// Shows the planned notifications on a desktop computer after the game has ended. Call this when the game opens its
/// window. The user's systemd keeps the timers, so no process of the game remains. Without systemd, the player gets no
/// notifications, and the log says so.
void StartReminders();

}
