#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// A button that opens the introduction to the world map for new players.
class GlobalMapIntroductionWidgetContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapIntroductionWidgetContext)
public:
    /// `None`: the player already knows the map, so there is no button. `Maximized`: the button is large. `Minimized`:
    /// the button is small. A large button becomes small after some seconds.
    VANTREL_NESTED_ENUM(State, int32_t, None = 0, Maximized = 1, Minimized = 2)

    IntProperty WidgetState;

    void TicketClicked();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    int32_t _secondsShown = 0;  // time for which the large button was shown
};

}
