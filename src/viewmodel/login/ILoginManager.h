#pragma once

#include "base/Ref.h"

namespace vantrel {

class LoginParams;

/// Takes the player from the start of the program to the main scene, and there again after a restart.
class ILoginManager : public Interface {
public:
    virtual void StartLogin(const Ref<LoginParams>& params) = 0;
    /// After the intro, with what it has loaded.
    virtual void ContinueLogin(const Ref<LoginParams>& params) = 0;
    /// Ends what runs, at its next step, and begins anew at the loading scene.
    virtual void RequestRestart(const Ref<LoginParams>& params) = 0;
    /// And doesn't wait for the player.
    virtual bool IsRunning() const = 0;
};

}
