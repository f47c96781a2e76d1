#include "screens/scene/navigation/MapIntroductionWidgetContext.h"

#include "base/Register.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapIntroductionWidgetContext, RefreshableContext, FIELD(WidgetState), METHOD(TicketClicked))

/// Decides whether the button is visible, and how large it is. Players above a certain level know the map, so they
/// don't see the button. For players of the lowest levels, the button is large for some seconds, so that they notice
/// it. This happens only once.
void GlobalMapIntroductionWidgetContext::Subscribe(const UserReadGuard& user) {
    const auto features = Features();
    const auto level = user.Experience().Level();
    const bool wasAlreadyLarge = _secondsShown > 0;
    auto state = State::None;
    if (level < features->ShowMaximizedGlobalMapIntroductionWidgetLevel && !wasAlreadyLarge)
        state = State::Maximized;
    else if (level < features->ShowMinimizedGlobalMapIntroductionWidgetLevel)
        state = State::Minimized;
    WidgetState.Set(state);
    if (state == State::Maximized) Subscriber.EnableOnNormalized(user);  // makes the button small after some seconds
}

/// Makes the button small after some seconds. This function is called once per second.
void GlobalMapIntroductionWidgetContext::RefreshOnNormalized(const UserReadGuard&) {
    if (_secondsShown++ < Features()->MinimizeGlobalMapIntroductionWidgetSeconds) return;
    WidgetState.Set(State::Minimized);
    Subscriber.DisableOnNormalized();
}

void GlobalMapIntroductionWidgetContext::TicketClicked() {
    AppViewModel::Popups()->Open(PopupType::GlobalMapIntroductionPopup);
}

}
