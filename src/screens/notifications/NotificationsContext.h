#pragma once

#include "screens/notifications/DangerNotices.h"
#include "screens/notifications/NotificationKind.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Raised when the tutorial's assistant starts or stops speaking.
struct GlobalEventWizardActiveStatus {
    bool IsActive;
};

/// Shows notifications. There are two queues, one for banners and one for popups. Each queue shows one notification at
/// a time.
class NotificationsContext : public RefreshableContext {
    VANTREL_OBJECT(NotificationsContext)
protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnDisabled() override;

private:
    void AddEarlierBattles();

    struct Queue {
        std::vector<Ref<BaseNotification>> Waiting;  // the oldest one is first
        NotificationStatesHistory History;
        bool IsBusy = false;
        Ref<BaseNotification> Shown;  // null if nothing is visible
        TimeSpan ReadAt;  // from this time on, `Shown` counts as read
    };
    NotificationScreen GetScreen(const UserReadGuard& user) const;
    void HideBanner(Queue& queue);
    /// Returns true if the current screen has been open for some time. Before that, a banner would distract the player.
    bool HasSeenScreen(const NotificationScreen& screen);
    void ShowNext(const UserReadGuard& user, Queue& queue, const NotificationScreen& screen);

    Queue _banners, _popups;
    DangerWatch _dangers;
    bool _isWizardActive = false;
    std::optional<FormType> _form;
    TimeSpan _formOpenedAt;
    EventSubscriber _events;
};

}
