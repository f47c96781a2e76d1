#pragma once

#include "engine/nodes/Link.h"

namespace vantrel {

class Graphic;
class Image;
class Sprite;
class Text;
struct Color;
struct UiMesh;

/// Texts on light cards have dark colours. Templates use the same names of colours on all backgrounds, for example
/// `Quiet`. "Config/Looks" contains the colours for light cards in `OnLight`.
class LightCards {
public:
    /// Replaces the colours of a mesh if the graphic is on a light card. Returns true if a text has become dark. It
    /// then needs no outline.
    static bool Adapt(const Graphic& graphic, UiMesh& mesh);
    /// Returns the sprite that the image shows. Light cards have a brighter one than dark cards.
    static const Link<Sprite>& ShownSprite(const Image& image);
    /// Returns the colour in which the player sees the text.
    static Color ShownColor(const Text& text);
    /// Call this before the colour of a graphic changes. If this makes a card light or dark, what is on the card is
    /// drawn again.
    static void WhenColorChanges(const Graphic& graphic, const Color& wanted);
};

}
