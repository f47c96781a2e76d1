#pragma once

#include "screens/notifications/DangerNotices.h"
#include "screens/notifications/NotificationKind.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The assistant speaks to the player from now on, or no longer.
struct GlobalEventWizardActiveStatus {
    bool IsActive;
};

/// Shows the player's notifications: banners one after the other, and beside them popups one after the other.
class NotificationsContext : public RefreshableContext {
    VANTREL_OBJECT(NotificationsContext)
protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnDisabled() override;

private:
    struct Queue {
        std::vector<Ref<BaseNotification>> Waiting;  // the oldest first
        NotificationStatesHistory History;
        bool IsBusy = false;
        Ref<BaseNotification> Shown;  // while it is
        TimeSpan ShownSince;
    };
    NotificationScreen GetScreen(const UserReadGuard& user) const;
    void GiveWay(Queue& queue);
    /// Whether the player has had time to see what the open screen is.
    bool KnowsScreen(const NotificationScreen& screen);
    void ShowNext(const UserReadGuard& user, Queue& queue, const NotificationScreen& screen);

    Queue _banners, _popups;
    DangerWatch _dangers;
    bool _isWizardActive = false;
    std::optional<FormType> _form;
    TimeSpan _formSince;
    EventSubscriber _events;
};

}
