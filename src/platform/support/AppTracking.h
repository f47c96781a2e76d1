#pragma once

#include "base/Action.h"
#include "base/Enum.h"
#include "base/Ref.h"

namespace vantrel {

VANTREL_ENUM(AuthorizationStatus, int32_t, NotDetermined = 0, Restricted = 1, Denied = 2, Authorized = 3)

/// Reads whether the player allows the application to track them for advertising.
class IAppTracking : public Interface {
public:
    virtual AuthorizationStatus Status() const = 0;
    virtual void FetchStatus(Action<AuthorizationStatus> onRequestFinished) = 0;
};

class AppTrackingPlugin {
public:
    /// Returns an implementation that always reports `Authorized`, because this platform doesn't ask the player.
    static Ref<IAppTracking> Create();
};

}
