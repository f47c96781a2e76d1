#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;

/// Shows how long a tournament at the towers lasts. After its end, shows how long the player can still revive the
/// troops that were lost in it.
class MassacreInfoControlContext : public RefreshableContext {
    VANTREL_OBJECT(MassacreInfoControlContext)
    /// The percentage of the troops lost at towers that the player can revive here.
    DoubleProperty FreeRevivePercent;
    BoolProperty IsMassacreInProgress, IsVisible;
    BoolProperty HasLosses;
    StringProperty Time;
    /// The label of the button that brings the troops back. During the tournament it contains a price in gold.
    StringProperty ReviveText;

    /// Brings back all troops that were lost in the tournament.
    void ReviveTroops();
    void OpenTowersMap();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<Resources> _price;  // null if it is free
};

}
