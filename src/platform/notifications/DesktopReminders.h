#pragma once

namespace vantrel {

/// Shows the planned notifications on a desktop computer while the player is away. Call this when the game opens its
/// window. The user's systemd keeps the timers, so they also work after the game has ended. Without systemd, the player
/// gets no notifications, and the log says so.
void StartReminders();
/// Call this when the player minimises the window (true), and when it is visible again (false). The end of the game
/// needs no call.
void SetPlayerAway(bool isAway);

}
