#pragma once

#include "engine/math/Vector2.h"
#include "engine/nodes/Link.h"

namespace vantrel {

class SceneNode;

/// Decides whether a tap is accepted. When something else takes the place of what the player is about to tap, the tap
/// may still be meant for the old thing, and it could buy something that the player hasn't seen. Such taps are ignored.
///
/// The managers that open and close screens and popups call `OnScreenChange`. So the screens and popups themselves
/// don't call it.
class TapGuard {
public:
    enum class Change {
        Requested,  // the player has opened or closed something
        Left,       // a screen has closed because the player has used one of its buttons
        Unasked,    // something has opened or closed by itself
        Risky,      // like `Unasked`, but a careless tap could buy something
    };
    /// Ignores taps for a moment. The more the change surprises the player, the longer taps are ignored. After `Left`,
    /// taps at the place of the button are ignored for three seconds, because the player may still tap this button.
    static void OnScreenChange(Change change) noexcept;
    /// Ignores the second tap of a double tap. Call this when a tap has bought something, or has removed its row from a
    /// list, so that the next row moves up. After 0.3 seconds, players can tap the same place again, for example to
    /// delete several rows.
    static void IgnoreDoubleTap() noexcept { OnScreenChange(Change::Requested); }
    /// Ignores impatient further taps. Call this when the server's answer to a tap has removed the tapped row from a
    /// list. Players may tap again while they wait for the answer, and such a tap would hit the next row.
    static void IgnoreRepeatedTap() noexcept { OnScreenChange(Change::Unasked); }
    /// Call this when a tap on the button begins to have another effect. If the player has just tapped the button,
    /// quick further taps are ignored.
    static void OnNewEffect(const Link<SceneNode>& button);
    /// Call this when a tap on `button` removes or moves its row in a list. Ignores quick taps on other buttons of the
    /// list.
    static void OnRowsMoved(const Link<SceneNode>& button);
    /// Returns true if a tap at this position would be ignored now.
    static bool Ignores(Vector2 position);
    /// Returns true if all taps are ignored now, because something has just opened or closed. Something that opens at
    /// this moment can't take a tap that was meant for something else.
    static bool IgnoresAll();
    /// Returns true if the player hasn't touched the screen for two seconds. Before something opens by itself, wait for
    /// such a pause. Otherwise, the player could be about to tap something that the new popup or screen would cover.
    static bool HasPlayerPaused();

    // `Pointers` calls these functions.

    /// Returns false if the tap that begins at this position must be ignored.
    static bool Accept(Vector2 position);
    static void OnTapped(const Link<SceneNode>& node, Vector2 position);
    /// Call this when the player has dragged or scrolled. The player has then seen what is on the screen, so further
    /// taps are accepted.
    static void OnMoved();
    static void OnFrame();
    static void Clear();
};

}
