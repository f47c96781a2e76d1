#pragma once

#include "core/EventNoExcept.h"

namespace vantrel {

/// The program's life: one frame after another, and what the device tells it meanwhile. All on the main thread.
///
///     GameWindow::Open({.Title = "Vantrel"});  // without it the same runs unseen
///     SoundOutput::OpenDevice();               // and unheard
///     Scenes::Load("Main");
///     EngineApplication::Run();
class EngineApplication {
public:
    /// Frames in a second, at most: half of them will do once the player has only looked on for some seconds.
    static int32_t FrameRate() noexcept;
    static void SetFrameRate(int32_t rate) noexcept;
    /// The player does something. The window tells it.
    static void NoteUse();

    /// Makes frames until it is to quit, then tells `Quitting`.
    static void Run();
    /// For those who make frames themselves: waits until the next one is due.
    static void WaitForFrame();
    /// Can be called on any thread and in signal handlers.
    static void Quit() noexcept;
    static bool IsQuitting() noexcept;

    /// Whether the player can see it. While he can't, there are only a few frames in a second. The window tells it.
    static bool IsSeen() noexcept;
    static void SetSeen(bool isSeen);

    /// True when it is no longer to be seen, as minimised or behind another on a phone; false when it is back.
    static const EventNoExcept<bool>& Paused();
    static const EventNoExcept<bool>& Focused();
    /// Time to let go of what can be loaded again.
    static const EventNoExcept<>& MemoryLow();
    static const EventNoExcept<>& Quitting();
};

}
