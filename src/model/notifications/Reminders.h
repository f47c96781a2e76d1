#pragma once

#include "base/List.h"

namespace vantrel {

class LocalNotification;
class UserReadGuard;

/// Returns the notifications that the device should show if the game was closed now. They follow from the player's
/// state: work in progress, marches, and everything else that ends or becomes available at a known time. The list can
/// contain notifications whose time has passed.
List<Ref<LocalNotification>> GetReminders(const UserReadGuard& user);

}
