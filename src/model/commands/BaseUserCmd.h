#pragma once

#include "services/game/BaseGameCmd.h"

namespace vantrel {

class UserEditGuard;
class UserResponse;

/// A command about the player's state. The answer first brings that up to date; then comes the command's own step.
///
/// What the server has accepted is done: when the client then fails to take it in, the command fails, but is never sent
/// again, and the whole state is fetched.
class BaseUserCmd : public BaseGameCmd {
protected:
    /// The state is the server's.
    virtual void OnOkFull() {}
    /// The state is the client's own, and lacks what the command has changed.
    virtual void OnOkPartial() {}

    void OnHttpOk(bool fromCommandCache) override;
    void OnOk() final;

    Ref<UserResponse> Response() const noexcept;
    /// Brings the state up to the present. The command has done its part: if this fails, it hasn't.
    static void Normalize(UserEditGuard& user);

private:
    bool _isRead = false;
};

}
