#pragma once

#include <vector>

#include "engine/graphics/UiMesh.h"
#include "engine/math/Color.h"
#include "engine/nodes/Component.h"
#include "view/widgets/UUIText.h"

namespace vantrel {

/// Gives letters shadows and outlines: all of them, or those that the text marks:
///
///     Gold: <s=#000000#2#-2>1,000</s>, <o=#ff0000#1#-1>hot</o>, and <c>as usual</c> within either
///
/// It is for the game's own texts: in one with a player's name or words, he could mark letters too. Colours are RRGGBB
/// or RRGGBBAA, followed by how far the copies lie to the right and up.
class UUITextEffect : public Implements<Component, IUITextModifier, IMeshModifier> {
    VANTREL_OBJECT(UUITextEffect)
public:
    bool IsShadow = false;
    Color ShadowColor = Color::Black();
    Vector2 ShadowDistance{1, -1};
    bool IsOutline = false;
    Color OutlineColor = Color::Black();
    Vector2 OutlineDistance{1, -1};
    /// The copies are as faint as the letters.
    bool UseGraphicAlpha = true;

    /// After its fields were changed.
    void Refresh();

    String Parse(const String& text) override;
    bool IsActive() const override { return Component::IsActive(); }
    void ModifyMesh(UiMesh& mesh) override;

protected:
    void WhenEnabled() override { Refresh(); }
    void WhenDisabled() override { Refresh(); }

private:
    struct Copies {
        Color32 color;
        Vector2 distance;
    };
    struct Style {
        std::optional<Copies> shadow, outline;
    };

    String _parsed;  // the text that the others belong to
    String _shown;
    std::vector<Style> _styles;  // of each UTF-16 unit that is shown
};

}
