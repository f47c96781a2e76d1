#pragma once

#include "session/login/AuthActionsChain.h"

namespace vantrel {

/// Carries out the actions of the authentication service: changes the device's accounts, asks the player and calls
/// servers.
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
