#pragma once

#include "base/Ref.h"

namespace vantrel {

class LoginParams;

/// Logs the player in and opens the main scene, at the start of the program and after each restart.
class ILoginManager : public Interface {
public:
    virtual void StartLogin(const Ref<LoginParams>& params) = 0;
    /// Logs in after the intro, which new players see first. The manifest and the required content aren't loaded again,
    /// because they were already loaded before the intro.
    virtual void ContinueLogin(const Ref<LoginParams>& params) = 0;
    /// Logs in again with these parameters, beginning in the loading scene. If a login is already running, its current
    /// step is finished first.
    virtual void RequestRestart(const Ref<LoginParams>& params) = 0;
    /// Returns true while a login is running. While this login waits for the player's answer, for example in an error
    /// popup, returns false.
    virtual bool IsRunning() const = 0;
};

}
