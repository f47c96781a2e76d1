#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/forms/NoticeStates.h"

namespace vantrel {

/// Tells that the game will stop for a while. It goes when that has begun.
class ServiceMessagePopupContext : public PopupContextRefreshable<ServiceMessageState> {
    VANTREL_OBJECT(ServiceMessagePopupContext)
    /// Until then.
    StringProperty ActiveTo;
    /// How long it will take; "" when the message doesn't tell.
    StringProperty Description{""};

protected:
    bool NullableState() const override { return false; }
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

/// Tells how long the player has to wait for something.
class TimerPopupContext : public PopupContext<TimerState> {
    VANTREL_OBJECT(TimerPopupContext)
    StringProperty TextInfo;
    Child<CountdownTimerContext> Timer;

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

/// Presents one thing that the player's new level has opened.
class OpenedFeaturePopupContext : public PopupContext<OpenedFeatureState> {
    VANTREL_OBJECT(OpenedFeaturePopupContext)
    StringProperty Name, Description, Picture;

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

}
