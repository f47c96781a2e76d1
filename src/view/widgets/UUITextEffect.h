#pragma once

#include <vector>

#include "engine/graphics/UiMesh.h"
#include "engine/math/Color.h"
#include "engine/nodes/Component.h"
#include "view/widgets/UUIText.h"

namespace vantrel {

/// Adds shadows and outlines to a text. They apply to the whole text or to marked parts:
///
///     Gold: <s=#000000#2#-2>1,000</s>, <o=#ff0000#1#-1>hot</o>, and <c>as usual</c> within either
///
/// Use it only for texts of the game. If a text contains a player's name or message, that player could insert marks
/// too. Colours are RRGGBB or RRGGBBAA. The numbers after the colour move the shadow to the right and up.
class UUITextEffect : public Implements<Component, IUITextModifier, IMeshModifier> {
    VANTREL_OBJECT(UUITextEffect)
public:
    bool IsShadow = false;
    Color ShadowColor = Color::Black();
    Vector2 ShadowDistance{1, -1};
    bool IsOutline = false;
    Color OutlineColor = Color::Black();
    Vector2 OutlineDistance{1, -1};
    /// If true, shadows and outlines are as transparent as the letters.
    bool UseGraphicAlpha = true;

    /// Call this after a change of the fields.
    void Refresh();

    String Parse(const String& text) override;
    bool IsActive() const override { return Component::IsActive(); }
    void ModifyMesh(UiMesh& mesh) override;

protected:
    void WhenEnabled() override { Refresh(); }
    void WhenDisabled() override { Refresh(); }

private:
    struct Effect {
        Color32 color;
        Vector2 distance;
    };
    struct Style {
        std::optional<Effect> shadow, outline;
    };

    String _parsed;  // the text that `_shown` and `_styles` belong to
    String _shown;
    std::vector<Style> _styles;  // one for each visible UTF-16 unit
};

}
