#pragma once

#include "base/Action.h"
#include "base/Enum.h"
#include "base/Ref.h"

namespace vantrel {

VANTREL_ENUM(AuthorizationStatus, int32_t, NotDetermined = 0, Restricted = 1, Denied = 2, Authorized = 3)

/// Whether the player lets the application follow him for advertising.
class IAppTracking : public Interface {
public:
    virtual AuthorizationStatus Status() const = 0;
    virtual void FetchStatus(Action<AuthorizationStatus> onRequestFinished) = 0;
};

class AppTrackingPlugin {
public:
    /// This platform asks nobody.
    static Ref<IAppTracking> Create();
};

}
