#pragma once

#include "session/login/AuthActionsChain.h"

namespace vantrel {

/// Changes the device's accounts as the authentication service wants it, asks the player and calls servers for it.
class AuthActionsProcessor : public Implements<Object, IAuthActionsProcessor> {
public:
    void Process(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain) override;
    void RestoreState() override;
    void SaveState() override;

private:
    static void AskQuestion(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain);
    static void SendToServer(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain);
    static void CallGameServer(const DeviceAuthAction& action, const Ref<AuthActionsChain>& chain);
};

}
