#pragma once

#include "engine/nodes/Link.h"

namespace vantrel {

class Graphic;
class Text;
struct Color;
struct UiMesh;

/// Makes texts on gold dark, so that templates use the same names of colours on all backgrounds. "Config/Looks"
/// contains these dark colours in `OnGold`. The outlines of texts on buttons have a dark tone of the button's colour,
/// from `Outlines`.
///
/// The background of a text is the nearest image behind its middle. The search begins with the siblings that are drawn
/// before the text. Then come its parent, the siblings of the parent, and so on. Transparent images and progress bars
/// are no backgrounds.
///
/// The colours are replaced when the mesh of a graphic is made. If an image appears, disappears or changes its colour,
/// the meshes of all graphics that can be on it are made again in the same frame. This doesn't happen if a background
/// only moves or changes its size.
class AdaptedColors {
public:
    /// Replaces the colours of a mesh if the graphic is a text on gold. Returns true if it has become dark. It then
    /// needs no outline and no shadow.
    static bool Apply(const Graphic& graphic, UiMesh& mesh);
    /// Returns the colour in which the player sees the text.
    static Color ShownColorOf(const Text& text);
    /// Returns the colour of the text's outline. Only the colour `Edge` is replaced.
    static Color OutlineOf(const Text& text, const Color& usual);

    /// Call this after the colour of a graphic has changed.
    static void WhenColorChanged(const Graphic& graphic, const Color& before);
    /// Call this after a graphic has become active or inactive.
    static void WhenShownOrHidden(const Graphic& graphic);
    /// Adds the graphics on all changed backgrounds to the `MeshQueue`.
    static void MarkChanged();
};

}
