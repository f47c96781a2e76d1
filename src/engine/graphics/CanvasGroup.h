#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// Changes the opacity of all graphics on its node and below. Can also disable their widgets or make the pointer ignore
/// them.
class CanvasGroup final : public Component {
    VANTREL_OBJECT(CanvasGroup)
public:
    float Alpha = 1;
    /// If false, the pointer ignores everything in the group.
    bool BlocksRaycasts = true;
    /// If true, groups above this one have no effect.
    bool IgnoreParentGroups = false;

    /// If false, the widgets in the group are disabled.
    bool IsInteractable() const noexcept { return _isInteractable; }
    void SetInteractable(bool interactable);

    /// The combined effect of all groups on a node and above it.
    struct Sum {
        float alpha = 1;
        bool interactable = true;
        bool blocksRaycasts = true;
    };
    static Sum Of(const SceneNode* node);

private:
    bool _isInteractable = true;
};

}
