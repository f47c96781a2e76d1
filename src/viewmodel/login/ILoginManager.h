#pragma once

#include "base/Ref.h"

namespace vantrel {

class LoginParams;

/// Logs the player in and opens the main scene, at the start of the program and after each restart.
class ILoginManager : public Interface {
public:
    virtual void StartLogin(const Ref<LoginParams>& params) = 0;
    /// Continues the login after the intro. Uses the data that was loaded before the intro.
    virtual void ContinueLogin(const Ref<LoginParams>& params) = 0;
    /// Stops the current login after its current step and starts a new one in the loading scene.
    virtual void RequestRestart(const Ref<LoginParams>& params) = 0;
    /// Returns true while a login is running. Returns false if it waits for the player's answer.
    virtual bool IsRunning() const = 0;
};

}
