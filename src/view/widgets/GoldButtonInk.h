#pragma once

#include "base/List.h"
#include "engine/graphics/UiMesh.h"
#include "engine/math/Color.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class Text;

/// Makes the texts of a button dark and hides their outlines while the button is golden. White is hard to read on gold.
class GoldButtonInk : public Implements<Component, IMeshModifier> {
    VANTREL_OBJECT(GoldButtonInk)
    List<Link<Text>> Texts;
    Color Gold, Ink;

    /// Called after each change of the button's colour.
    void ModifyMesh(UiMesh&) override;
};

}
