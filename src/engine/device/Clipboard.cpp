#include "engine/device/Clipboard.h"

#include <SDL.h>

#include <memory>

#include "core/LogManager.h"
#include "engine/FrameStep.h"

namespace vantrel {

static constinit Logger Log("Clipboard");

static String& Own() {
    static auto& text = *new String("");
    return text;
}

VANTREL_FRAME_STEP(Reset, [] { Own() = ""; })

static bool HasWindow() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

String Clipboard::Text() {
    if (!HasWindow()) return Own();
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), &SDL_free);
    return text ? text.get() : "";
}

void Clipboard::SetText(const String& text) {
    Own() = text.IsNull() ? "" : text;
    if (HasWindow() && SDL_SetClipboardText(Own().CStr()))
        Log.WarnFormat("The text isn't copied: {0}", String(SDL_GetError()));
}

}
