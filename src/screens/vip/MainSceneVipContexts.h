#pragma once

#include <optional>

#include "base/DateTime.h"
#include "core/EventSubscriber.h"
#include "net/QuietRequest.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Congratulates the player on a new VIP level.
class MainSceneVipContext : public RefreshableContext {
    VANTREL_OBJECT(MainSceneVipContext)
protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    int32_t _level = 0;
};

/// Requests the reward when a new day begins during the game, and shows it.
class MainSceneLoyaltyProgram : public RefreshableContext {
    VANTREL_OBJECT(MainSceneLoyaltyProgram)
public:
    /// True if the player has already opened the screen with today's reward.
    bool WasOpened = false;

    /// Returns true if there is a reward for today that the player hasn't seen.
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
    /// During the tutorial, this is the current time. After it, this is the time at which the tutorial ended. Becomes
    /// null `SecondsAfterTutorial` later. It is also null if the tutorial ended before this session.
    std::optional<DateTime> _tutorialEnd;
    DateTime _reportedDay;
    const Ref<QuietRequest> _newDayRequest = New<QuietRequest>();
};

}
