#pragma once

#include "engine/widgets/ScrollView.h"
#include "view/binding/CommandBindings.h"

namespace vantrel {

/// Makes a box scrollable if it is higher than the node, for example a popup with much text. The player can then reach
/// all its buttons. Shows the top first.
class TallBoxScroll : public Component {
    VANTREL_OBJECT(TallBoxScroll)
    Link<RectTransform> Box;

protected:
    void EachFrameLate() override;

private:
    Link<vantrel::ScrollView> _scroll;
    Vector2 _positionIfFits;  // the original position of the box
    float _excess = 0;
    float _scale = 1;  // the box grows when it appears
};

/// Shows a button in a footer when the player has scrolled down by more than the visible height.
class WayToTop : public Component {
    VANTREL_OBJECT(WayToTop)
    Link<SceneNode> Button;

protected:
    void EachFrameLate() override;
};

/// Scrolls to the beginning each time the bound property changes, for example when the player chooses other items for a
/// list. Its node must be the content of the scroll view.
class UUIResetViewportListenerBinding : public TriggerBinding {
    VANTREL_OBJECT(UUIResetViewportListenerBinding)
protected:
    void DoAction() override;
};

}
