#include "screens/login/ViberActiveUserContext.h"

#include "base/DateTime.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "platform/messenger/ViberCommands.h"
#include "screens/login/ViberHelper.h"
#include "system/Clock.h"
#include "system/System.h"
#include "viewmodel/AppViewModelOf.h"

namespace vantrel {

static constinit Logger Log("ViberActiveUserContext");

VANTREL_TYPE(ViberActiveUserContext, RefreshableContext, "Assets.Mobile.ViewModel.Controls.ViberActiveUserContext")

static constexpr TimeSpan RequestPeriod{0, 10, 0};

void ViberActiveUserContext::Subscribe(const UserReadGuard&) {
    Subscriber.Enable(AppViewModelOf<ViberHelper>::Impl()->LoggedInEvent);
}

void ViberActiveUserContext::Refresh(const UserReadGuard& user) {
    if (ViberHelper::IsAvailable() && ViberHelper::IsConnected())
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

void ViberActiveUserContext::RefreshOnNormalized(const UserReadGuard&) {
    // For as long as the program runs, whatever scenes come and go.
    static constinit TimeSpan next;
    const auto now = System::Clock().Elapsed();
    if (now < next) return;
    next = now + RequestPeriod;
    New<ViberOnActiveUserCmd>()->IfError([] { Log.Warn("The messenger wasn't told that the player plays"); })->Execute();
}

}
