/*
 * Answers the tracking question with a constant: Create() hands out a stub whose Status() needs no
 * device call and whose FetchStatus() just logs, without using its callback.
 */
#include "platform/support/AppTracking.h"

#include "core/LogManager.h"

namespace vantrel {

static constinit Logger Log("AppTrackingStub");

namespace {

class AppTrackingStub : public Implements<Object, IAppTracking> {
public:
    AuthorizationStatus Status() const override { return AuthorizationStatus::Authorized; }
    void FetchStatus(Action<AuthorizationStatus>) override { Log.Info("Not supported on current platform"); }
};

}

Ref<IAppTracking> AppTrackingPlugin::Create() { return New<AppTrackingStub>(); }

}
