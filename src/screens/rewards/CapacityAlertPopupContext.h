#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/forms/QuestStates.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Warns the player before taking a reward if its resources don't fit into the stores. Shows the resources that would
/// be lost.
class CapacityAlertPopupContext : public PopupContext<CapacityAlertState> {
    VANTREL_OBJECT(CapacityAlertPopupContext)
    Child<ResourcesContext> RequiredResources;
    /// The time until the reward expires, or "" if it doesn't expire.
    StringProperty RemainingTime;

    void OnOkClick() { Choose(true); }
    void OnCancelClick() { Choose(false); }

protected:
    void Set() override;

private:
    void Choose(bool takesAll);
};

}
