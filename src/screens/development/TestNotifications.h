#pragma once

#include <span>

#include "base/Ref.h"

namespace vantrel {

class BaseNotification;
class UserReadGuard;

/// A notification that developers can show immediately, without waiting for the event.
struct TestNotification {
    const char* Name;
    /// Creates the notification. Returns null if the player has nothing that it could be about.
    Ref<BaseNotification> (*Make)(const UserReadGuard& user);

    static std::span<const TestNotification> All();
};

}
