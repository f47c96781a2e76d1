#pragma once

#include "services/game/BaseGameCmd.h"

namespace vantrel {

class UserEditGuard;
class UserResponse;

/// Base class of commands that read or change the player's state. The response first updates the state. Then OnOkFull()
/// or OnOkPartial() is called, in which the command uses its own result.
///
/// The client can fail to process the response to a command that the server has accepted. The callers then get an
/// error, but the command isn't sent again, because the server would execute it twice. Instead, the client requests the
/// complete state.
class BaseUserCmd : public BaseGameCmd {
protected:
    /// Called if the command has succeeded and the player's state already contains its change. Usually this means that
    /// the server has sent the complete state.
    virtual void OnOkFull() {}
    /// Called if the command has succeeded, but the player's state doesn't contain its change yet. The command must
    /// then apply the change to the client's state.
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
