#pragma once

#include <SDL.h>

namespace vantrel {

/// The place, the size and the state of the game's window. The preferences keep them until the next start.
struct WindowPlace {
    /// The upper left corner of the frame that the desktop draws around the window, and the size without this frame.
    SDL_Rect Rect;
    bool IsMaximized = false;
    bool IsFullScreen = false;

    /// Returns the stored place, moved and reduced so that it fits the display. `first` has the size for a window that
    /// was never stored.
    static WindowPlace Load(const SDL_Rect& first);
    /// Stores the window. If it is maximised or in full screen, the stored place and size don't change, because the
    /// window returns to them later. Only its display is stored. If it is minimised, nothing is stored.
    static void Store(SDL_Window* window);
};

}
