#pragma once

#include "engine/nodes/Link.h"

namespace vantrel {

class Graphic;
class Sprite;
class Text;
struct Color;
struct UiMesh;

/// Adapts the colours of texts and pictures to their background. Texts on light cards and on gold become dark, and
/// golden or pale pictures on light cards become stronger. So templates use the same names of colours on all
/// backgrounds, for example `Quiet`. "Config/Looks" contains the colours for light cards in `OnLight` and
/// `PicturesOnLight`, and those for gold in `OnGold`.
///
/// The background of a graphic is the nearest image behind its middle. The search begins with the siblings that are
/// drawn before the graphic. Then come its parent, the siblings of the parent, and so on. Transparent images and
/// progress bars are no backgrounds. Neither are images with a colour from `OnLight` or `PicturesOnLight`, except for
/// white ones.
///
/// The colours are replaced when the mesh of a graphic is made. If an image appears, disappears or changes its colour,
/// the meshes of all graphics that can be on it are made again in the same frame. This doesn't happen if a background
/// only moves or changes its size.
class AdaptedColors {
public:
    /// Replaces the colours of a mesh if the graphic is on a bright background. Returns true if a text has become dark.
    /// It then needs no outline and no shadow.
    static bool Apply(const Graphic& graphic, UiMesh& mesh);
    /// Returns the sprite to draw for an image with this sprite and colour. Light cards have a brighter one than
    /// others.
    static const Link<Sprite>& SpriteFor(const Link<Sprite>& sprite, const Color& color);
    /// Returns the colour in which the player sees the text.
    static Color ShownColorOf(const Text& text);

    /// Call this after the colour of a graphic has changed.
    static void WhenColorChanged(const Graphic& graphic, const Color& before);
    /// Call this after a graphic has become active or inactive.
    static void WhenShownOrHidden(const Graphic& graphic);
    /// Adds the graphics on all changed backgrounds to the `MeshQueue`.
    static void MarkChanged();
};

}
