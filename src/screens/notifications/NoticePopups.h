#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/forms/NoticeStates.h"

namespace vantrel {

/// Announces that the servers will be down for maintenance. The popup closes when the maintenance starts.
class ServiceMessagePopupContext : public PopupContextRefreshable<ServiceMessageState> {
    VANTREL_OBJECT(ServiceMessagePopupContext)
    /// The time until the maintenance starts.
    StringProperty ActiveTo;
    /// The duration of the maintenance, or "" if it is unknown.
    StringProperty Description{""};

protected:
    bool NullableState() const override { return false; }
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

/// Shows how long the player has to wait for something, for example for the next chest.
class TimerPopupContext : public PopupContext<TimerState> {
    VANTREL_OBJECT(TimerPopupContext)
    StringProperty TextInfo;
    Child<CountdownTimerContext> Timer;

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

/// Announces a feature that the player's new level has unlocked.
class OpenedFeaturePopupContext : public PopupContext<OpenedFeatureState> {
    VANTREL_OBJECT(OpenedFeaturePopupContext)
    StringProperty Name, Description, Picture;

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

}
