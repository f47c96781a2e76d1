#pragma once

#include "screens/notifications/NotificationKind.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// `PopupType::TopNotificationPopup`
class TopNotificationState : public Object {
public:
    const NotificationBanner Banner;
    const Action<> OnFinished;  // once it is gone

    TopNotificationState(NotificationBanner banner, Action<> onFinished)
        : Banner(std::move(banner)), OnFinished(std::move(onFinished)) {}
};

/// Tells the player of something that has happened. A tap leads him there.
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
