/*
 * Copies and pastes text through SDL while its video subsystem is running, and otherwise through a
 * string kept in the program.
 */
#include "engine/device/Clipboard.h"

#include <SDL.h>

#include <memory>

#include "core/LogManager.h"
#include "engine/FrameStep.h"

namespace vantrel {

static constinit Logger Log("Clipboard");

static String& OwnText() {
    static auto& text = *new String("");
    return text;
}

VANTREL_FRAME_STEP(Reset, [] { OwnText() = ""; })

static bool HasWindow() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

String Clipboard::Text() {
    if (!HasWindow()) return OwnText();
    // SDL hands over ownership of this buffer, so the pointer frees it with SDL_free when the
    // function returns.
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), &SDL_free);
    return text ? text.get() : "";
}

void Clipboard::SetText(const String& text) {
    OwnText() = text.IsNull() ? "" : text;
    if (HasWindow() && SDL_SetClipboardText(OwnText().CStr()))
        Log.WarnFormat("The text isn't copied: {0}", String(SDL_GetError()));
}

}
