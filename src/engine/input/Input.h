#pragma once

#include <vector>

#include "base/Enum.h"
#include "core/Vector3.h"
#include "engine/math/Vector2.h"

namespace vantrel {

VANTREL_ENUM(TouchPhase, int32_t, Began = 0, Moved = 1, Stationary = 2, Ended = 3, Cancelled = 4)

/// A finger on the screen, or the mouse while its button is down.
struct Touch {
    int32_t id = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position;  // in pixels from the lower left corner
    Vector2 delta;     // the movement since the last frame
};

/// Buttons of the device and keys that widgets react to. `Shift` and `Ctrl` go down together with another key or a
/// click that the player makes while holding them. From `SelectAll` on, the keys are letters that are pressed together
/// with Ctrl.
VANTREL_ENUM(InputKey, int32_t, Back, Menu, Enter, Left, Right, Up, Down, Home, End, Backspace, Delete, Tab, Shift,
    Ctrl, SelectAll, Copy, Cut, Paste, Undo, Redo)

/// The state of fingers, mouse and keyboard. Before a frame, the window or a test reports what has happened:
///
///     Input::ReportTouch(0, TouchPhase::Began, {100, 50});
///     Engine::Frame();
///
/// The state doesn't change during a frame.
class Input {
public:
    /// The id of the touch that stands for the right mouse button while this button is down. Such a touch can drag, for
    /// example to turn the camera, but it can't click.
    static constexpr int32_t SecondButton = -1;

    static int32_t TouchCount() noexcept;
    static const Touch& TouchAt(int32_t index);
    static const std::vector<Touch>& Touches() noexcept;
    /// Returns true if there is a mouse. While its left button is down, `Touches` contains the mouse as a touch with
    /// the id 0.
    static bool HasMouse() noexcept;
    /// The position of the mouse. Without a mouse, the last position of the first finger.
    static Vector2 Pointer() noexcept;
    /// How far the mouse wheel was turned in this frame, in notches. `y` is positive if it was turned away from the
    /// player.
    static Vector2 Wheel() noexcept;
    static bool WentDown(InputKey key) noexcept;
    /// The text that was typed in this frame.
    static const String& Typed() noexcept;
    /// The acceleration of the device, where 1 is the acceleration of gravity. While the device isn't moved, this shows
    /// how it is tilted.
    static Vector3 Acceleration() noexcept;

    // The window and tests call these functions. If one finger changes twice before a frame, the second change waits
    // for the next frame.
    static void ReportTouch(int32_t id, TouchPhase phase, Vector2 position);
    /// Call this if the mouse has moved while no button is down.
    static void ReportHover(Vector2 position);
    static void ReportWheel(Vector2 turns);
    static void ReportKey(InputKey key);
    static void ReportText(const String& text);
    static void ReportAcceleration(Vector3 acceleration) noexcept;

    /// Applies the reported input at the beginning of a frame, before the pointer events are sent.
    static void Begin();
    /// Forgets all input after a test, so that the next test starts without it.
    static void Clear();
};

}
