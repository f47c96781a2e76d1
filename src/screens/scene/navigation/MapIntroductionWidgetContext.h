#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Leads new players to what there is to know of the world map.
class GlobalMapIntroductionWidgetContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapIntroductionWidgetContext)
public:
    /// Those who know the map have none. Otherwise it is large at first, and small soon after and from then on.
    VANTREL_NESTED_ENUM(State, int32_t, None = 0, Maximized = 1, Minimized = 2)

    IntProperty WidgetState;

    void TicketClicked();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    int32_t _secondsShown = 0;  // large
};

}
