#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Warns the player as soon as the game server can't be reached, another device has signed in, or the game has been
/// updated. Otherwise the player would notice it only when an action fails.
class ConnectionContext : public RefreshableContext {
    VANTREL_OBJECT(ConnectionContext)
    StringProperty Problem{""};  // empty if there is none

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
