#pragma once

#include "core/EventNoExcept.h"

namespace vantrel {

/// Runs the program frame by frame and reports events of the device. Use this class only on the main thread.
///
///     GameWindow::Open({.Title = "Vantrel"});  // without this, the game runs invisibly
///     SoundOutput::OpenDevice();               // without this, it runs without sound
///     Scenes::Load("Main");
///     EngineApplication::Run();
class EngineApplication {
public:
    /// Sets the highest number of frames per second. It is halved if the player does nothing for some seconds.
    static void SetFrameRate(int32_t rate) noexcept;
    /// Returns to the full frame rate if it was halved. The window calls this when the player does something.
    static void ReportInput();

    /// Runs frames until `Quit` is called. Then raises `Quitting`.
    static void Run();
    /// Waits until the next frame must begin. Use this if you run the frames yourself.
    static void WaitForFrame();
    /// Ends `Run` after the current frame. Thread-safe. Signal handlers can call this function too.
    static void Quit() noexcept;
    static bool IsQuitting() noexcept;

    /// False while the player can't see the game. It then runs with only a few frames per second. The window sets this.
    static bool IsSeen() noexcept;
    static void SetSeen(bool isSeen);

    /// Raised with true when the game is no longer visible, for example because the window was minimized. Raised with
    /// false when it is visible again.
    static const EventNoExcept<bool>& Paused();
    static const EventNoExcept<bool>& Focused();
    /// Raised when the device has little free memory. Release everything that can be loaded again.
    static const EventNoExcept<>& MemoryLow();
    static const EventNoExcept<>& Quitting();
};

}
