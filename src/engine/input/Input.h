#pragma once

#include <vector>

#include "base/Enum.h"
#include "core/Vector3.h"
#include "engine/math/Vector2.h"

namespace vantrel {

VANTREL_ENUM(TouchPhase, int32_t, Began = 0, Moved = 1, Stationary = 2, Ended = 3, Canceled = 4)

/// A finger on the screen, or the mouse while its button is down.
struct Touch {
    int32_t id = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position;  // pixels from the lower left corner
    Vector2 delta;     // since the frame before
};

/// Buttons of the device, and keys that widgets react to. The last four are those that are pressed together with Ctrl.
VANTREL_ENUM(InputKey, int32_t, Back, Menu, Enter, Left, Right, Up, Down, Home, End, Backspace, Delete, Tab, SelectAll,
    Copy, Cut, Paste)

/// What the player's fingers, mouse and keys do. Before a frame the window, or a test, tells what has happened:
///
///     Input::TellTouch(0, TouchPhase::Began, {100, 50});
///     Engine::Frame();
///
/// All of the frame, its pointer events included, then sees the same state.
class Input {
public:
    /// The touch of the mouse while its second button is down. It drags, but clicks nothing.
    static constexpr int32_t SecondButton = -1;

    static int32_t TouchCount() noexcept;
    static const Touch& TouchAt(int32_t index);
    static const std::vector<Touch>& Touches() noexcept;
    /// Whether there is a mouse, which is somewhere with no button down as well. It is the touch with the id 0.
    static bool HasMouse() noexcept;
    /// Where the mouse is, or the first finger was last.
    static Vector2 Pointer() noexcept;
    /// Turns of the mouse wheel in this frame.
    static Vector2 Wheel() noexcept;
    static bool WentDown(InputKey key) noexcept;
    static bool IsDown(InputKey key) noexcept;
    /// What was typed in this frame.
    static const String& Typed() noexcept;
    /// How the device is moved, in units of gravity.
    static Vector3 Acceleration() noexcept;

    // For the window and for tests. A second change of one finger is seen a frame later, so that none is missed.
    static void TellTouch(int32_t id, TouchPhase phase, Vector2 position);
    /// The mouse has moved with no button down.
    static void TellHover(Vector2 position);
    static void TellWheel(Vector2 turns);
    static void TellKey(InputKey key, bool isDown);
    static void TellText(const String& text);
    static void TellAcceleration(Vector3 acceleration) noexcept;

    // The steps of a frame.
    static void Begin();
    static void Clear();
};

}
