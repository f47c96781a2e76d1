#include "screens/login/ViberActiveUserContext.h"

#include "base/DateTime.h"
#include "base/Register.h"
#include "core/Locator.h"
#include "net/QuietRequest.h"
#include "screens/login/ViberHelper.h"
#include "session/messenger/ViberCommands.h"

namespace vantrel {

VANTREL_TYPE(ViberActiveUserContext, RefreshableContext)

static constexpr TimeSpan RequestPeriod{0, 10, 0};

void ViberActiveUserContext::Subscribe(const UserReadGuard&) {
    Subscriber.Enable(Service<ViberHelper>()->LoggedInEvent);
}

void ViberActiveUserContext::Refresh(const UserReadGuard& user) {
    if (ViberHelper::IsAvailable() && ViberHelper::IsConnected())
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

void ViberActiveUserContext::RefreshOnNormalized(const UserReadGuard&) {
    // `request` remembers when it was last sent. It is static, because each scene creates a new context, and a change
    // of the scene must not restart the ten minutes.
    static const auto& request = *new Ref(New<QuietRequest>(RequestPeriod));
    if (request->CanSend()) request->Send(New<ViberOnActiveUserCmd>());
}

}
