#pragma once

#include "screens/notifications/NotificationKind.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

/// Contains the banner that the popup shows, and the function that is called after the banner has disappeared.
class TopNotificationState : public StateFor<PopupType::TopNotificationPopup> {
public:
    const NotificationBanner Banner;
    const Action<> OnFinished;  // called after the banner has disappeared

    TopNotificationState(NotificationBanner banner, Action<> onFinished)
        : Banner(std::move(banner)), OnFinished(std::move(onFinished)) {}
};

/// The banner about an event. A tap opens the screen that the event is about.
class TopNotificationPopupContext : public PopupContext<TopNotificationState> {
    VANTREL_OBJECT(TopNotificationPopupContext)
    StringProperty DescriptionText;
    StringProperty Picture;
    Child<ContextList<TrophyItemContext>> Rewards;

    void OnClick();
    void OnClosed() override;

protected:
    void Set() override;
    bool NullableState() const override { return false; }
};

}
