#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

class UserReadGuard;

/// Remembers on this device that a popup waits for the player. If the game ends before the popup opens, it can open
/// after the next start.
class UnseenPopup {
public:
    /// `name` distinguishes the popups of one player.
    UnseenPopup(const UserReadGuard& user, std::string_view name);

    bool IsRemembered() const;
    void Remember() const;
    void Forget() const;

private:
    String _key;
};

}
