#pragma once

#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Disables the expensive part of a view while the view is hidden, for example its camera. The rest of the view stays
/// as it is.
class IGentlyDisabler : public Interface {
public:
    virtual bool GentlyDisabled() const = 0;
    virtual void EnableGently() = 0;
    virtual void DisableGently() = 0;
};

/// Put this on the node of a layer. When the layer is hidden, `DisableGently` is called for each view in it that has an
/// `IGentlyDisabler`. The node of the layer stays active.
class LayerGentlyDisabler : public Component {
    VANTREL_OBJECT(LayerGentlyDisabler)
    bool Active = true;

    void ApplyLayerState(bool state);
};

}
