#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;

/// Information about a tournament after which the player gets back most of the troops lost at towers. Shows how long
/// the tournament lasts. After its end, shows how long the player can still collect the troops.
class MassacreInfoControlContext : public RefreshableContext {
    VANTREL_OBJECT(MassacreInfoControlContext)
    /// The share of the lost troops that comes back for free.
    DoubleProperty FreeRevivePercent;
    BoolProperty IsMassacreInProgress, IsVisibile;
    BoolProperty HasLosses;
    StringProperty Time;
    /// The label of the button that brings the troops back. During the tournament it contains a price in gold.
    StringProperty ReviveText;

    /// Brings back all troops that were lost in the tournament.
    void ReviveTroops();
    void OpenEmittersMap();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<Resources> _price;  // null if it is free
};

}
