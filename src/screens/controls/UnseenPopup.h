#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

class UserReadGuard;

/// Remembers on this device that the player hasn't seen a popup yet. If the player closes the game before the popup
/// opens, it can open after the next start of the game.
class UnseenPopup {
public:
    /// `name` identifies the popup, for example "vip" for the popup about a new VIP level.
    UnseenPopup(const UserReadGuard& user, std::string_view name);

    bool IsRemembered() const;
    void Remember() const;
    void Forget() const;

private:
    String _key;
};

}
