#pragma once

#include <initializer_list>

#include "engine/graphics/Graphic.h"

namespace vantrel {

/// Draws a coloured copy of its node's graphic behind it.
class Shadow : public Implements<Component, IMeshModifier> {
    VANTREL_OBJECT(Shadow)
public:
    Color EffectColor() const noexcept { return _effectColor; }
    void SetEffectColor(const Color& color) { Change(_effectColor, color); }
    Vector2 EffectDistance() const noexcept { return _effectDistance; }
    void SetEffectDistance(Vector2 distance) { Change(_effectDistance, distance); }

    void ModifyMesh(UiMesh& mesh) override;

protected:
    Link<vantrel::Graphic> Graphic() const;
    void MarkGraphic() const;
    /// Adds a copy of the graphic at each of these distances from it.
    void AddCopies(UiMesh& mesh, std::initializer_list<Vector2> distances) const;
    /// Returns the colour for a copy of a vertex. The copy can be as transparent as the vertex.
    Color32 ColorBehind(const UiVertex& vertex, Color32 color) const noexcept;

    void WhenEnabled() override { MarkGraphic(); }
    void WhenDisabled() override { MarkGraphic(); }
    void WhenAnimated() override { MarkGraphic(); }

private:
    /// Sets a field. If its value changes, the graphic is drawn again.
    template <class T>
    void Change(T& value, const T& wanted) {
        if (value == wanted) return;
        value = wanted;
        MarkGraphic();
    }

    Color _effectColor{0, 0, 0, 0.5f};
    Vector2 _effectDistance{1, -1};
    /// If true, a transparent graphic has a transparent shadow. Otherwise the shadow always has the opacity of
    /// `EffectColor`.
    bool _usesGraphicAlpha = true;
};

/// Multiplies the colour of its node's graphic by a colour that changes from top to bottom.
class Gradient : public Implements<Component, IMeshModifier> {
    VANTREL_OBJECT(Gradient)
public:
    void ModifyMesh(UiMesh& mesh) override;

private:
    Color _top = Color::White(), _bottom = Color::White();
};

/// Draws an outline around its node's graphic. Letters get a smooth one with a soft shadow. Its width depends only on
/// the size of the letters. Behind other graphics are four copies, each moved towards one corner by `EffectDistance`.
class Outline : public Shadow {
    VANTREL_OBJECT(Outline)
public:
    void ModifyMesh(UiMesh& mesh) override;
};

}
