#pragma once

#include "services/game/BaseGameCmd.h"

namespace vantrel {

class UserEditGuard;
class UserResponse;

/// Base class of commands about the player's state. When the response arrives, the player's state is updated first.
/// Then the command's own functions are called.
///
/// If the server has accepted a command but the client fails to process the response, the command fails. It isn't sent
/// again. Instead, the client requests the complete state.
class BaseUserCmd : public BaseGameCmd {
protected:
    /// Called after the server has sent the complete state, which already contains the command's change.
    virtual void OnOkFull() {}
    /// Called if the command has succeeded, but the server hasn't sent the complete state. The command must then apply
    /// its change to the client's state.
    virtual void OnOkPartial() {}

    void OnHttpOk(bool fromCommandCache) override;
    void OnOk() final;

    Ref<UserResponse> Response() const noexcept;
    /// Advances the player's state to the current time. A failure is only logged, because the command itself has
    /// succeeded.
    static void Normalize(UserEditGuard& user);

private:
    bool _isResponseRead = false;  // true after the response has updated the player's state
};

}
