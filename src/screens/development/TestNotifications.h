#pragma once

#include <span>

#include "base/Ref.h"

namespace vantrel {

class BaseNotification;
class UserReadGuard;

/// A notification that developers can have shown without waiting for what it tells.
struct TestNotification {
    const char* Name;
    /// Absent where the player has nothing of the kind.
    Ref<BaseNotification> (*Make)(const UserReadGuard& user);

    static std::span<const TestNotification> All();
};

}
