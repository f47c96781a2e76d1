#pragma once

#include <optional>

#include "base/DateTime.h"
#include "core/EventSubscriber.h"
#include "net/QuietRequest.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Congratulates on a new VIP level.
class MainSceneVipContext : public RefreshableContext {
    VANTREL_OBJECT(MainSceneVipContext)
protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    int32_t _level = 0;
};

/// Asks for the prize of each new day that begins while the player plays, and shows it.
class MainSceneLoyaltyProgram : public RefreshableContext {
    VANTREL_OBJECT(MainSceneLoyaltyProgram)
public:
    /// The player has looked at today's prize by the button of the main screen.
    bool WasOpened = false;

    /// Of today, which the player hasn't seen.
    bool HasNewReward(const UserReadGuard& user) const;
    void NoteShown(const UserReadGuard& user);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override { _events.Unsubscribe(); }

private:
    bool IsDue(const UserReadGuard& user) const;
    void Open(const UserReadGuard& user);

    EventSubscriber _events;
    std::optional<DateTime> _lastShown;
    DateTime _trackedDay;
    const Ref<QuietRequest> _track = New<QuietRequest>();
};

}
