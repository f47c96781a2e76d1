#include "view/resources/GentlyDisabler.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(LayerGentlyDisabler, Component, FIELD(Active))

/// Enables or disables every view in the layer that has an `IGentlyDisabler`. The node of the layer stays active.
void LayerGentlyDisabler::ApplyLayerState(bool state) {
    for (const auto& disabler : Node()->GetAllBelow<IGentlyDisabler>(/*alsoInactive=*/true)) {
        if (!disabler) continue;
        if (state)
            disabler->EnableGently();
        else
            disabler->DisableGently();
    }
    Active = state;
}

}
