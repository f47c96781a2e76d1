#pragma once

#include "core/EventSubscriber.h"
#include "screens/forms/TournamentStates.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// A popup that explains what to do on the map. It closes when the player opens a screen or another popup.
class TournamentCallToActionPopupContext : public PopupContext<TournamentCallToActionState> {
    VANTREL_OBJECT(TournamentCallToActionPopupContext)
public:
    StringProperty Description;

protected:
    bool NullableState() const override { return false; }
    void Set() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnModeChanged();
    void OnMapChanged() { CloseInNextFrame(); }

    const Action<> _onModeChanged{this, &TournamentCallToActionPopupContext::OnModeChanged};
    const Action<> _onMapChanged{this, &TournamentCallToActionPopupContext::OnMapChanged};
    EventSubscriber _subscriber;
};

/// Shows how long the player's alliance has to wait before it can attack a city for its flags again.
class CooloffAlertPopupContext : public PopupContextRefreshable<CooloffAlertState> {
    VANTREL_OBJECT(CooloffAlertPopupContext)
    StringProperty Time;

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

}
