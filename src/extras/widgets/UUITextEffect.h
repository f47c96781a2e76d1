#pragma once

#include <vector>

#include "engine/graphics/UiMesh.h"
#include "engine/math/Color.h"
#include "engine/nodes/Component.h"
#include "view/widgets/UUIText.h"

namespace vantrel {

/// Adds shadows and outlines to a text. The fields below apply to the whole text. Tags apply to a part of it:
///
///     Gold: <s=#000000#2#-2>1,000</s>              "1,000" has a black shadow.
///     <o=#ff0000#1#-1>red <c>normal</c> red</o>    Only the two words "red" have a red outline.
///
/// Colours are RRGGBB or RRGGBBAA. The numbers after the colour are the distance to the right and upwards. The shadow
/// above therefore lies to the right of the letters and below them.
///
/// Don't use this component if the text contains a player's name or message, because the player could insert tags.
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

    /// Call this after you have changed a field, such as `ShadowColor`. Otherwise the text keeps its old effects.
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
