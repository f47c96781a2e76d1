#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// Shows all graphics of its node and below fainter, or lets pointers through them.
class CanvasGroup final : public Component {
    VANTREL_OBJECT(CanvasGroup)
public:
    float Alpha = 1;
    /// Whether pointers hit anything in it.
    bool BlocksRaycasts = true;
    /// Whether the groups above don't count.
    bool IgnoreParentGroups = false;

    /// Whether its widgets can be used.
    bool IsInteractable() const noexcept { return _isInteractable; }
    void SetInteractable(bool interactable);

    /// What the groups of a node and those above come to.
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
