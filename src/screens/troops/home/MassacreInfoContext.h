#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;

/// The tournament in which most of the troops lost at towers come back: how long it goes on, or how long they wait
/// then.
class MassacreInfoControlContext : public RefreshableContext {
    VANTREL_OBJECT(MassacreInfoControlContext)
    /// How much comes back for nothing.
    DoubleProperty FreeRevivePercent;
    BoolProperty IsMassacreInProgress, IsVisibile;
    BoolProperty HasLosses;
    StringProperty Time;
    /// As long as it goes on, that costs gold.
    StringProperty ReviveText;

    /// All of them.
    void ReviveTroops();
    void OpenEmittersMap();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<Resources> _price;  // null for nothing
};

}
