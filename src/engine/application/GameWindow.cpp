#include "engine/application/GameWindow.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>
#include <vector>

#include "base/text/Format.h"
#include "core/LogManager.h"
#include "engine/FrameStep.h"
#include "engine/application/EngineApplication.h"
#include "engine/application/WindowPlace.h"
#include "engine/device/FullScreen.h"
#include "engine/device/Screen.h"
#include "engine/drawing/PixelRows.h"
#include "engine/drawing/SoftwareDrawing.h"
#include "engine/input/Input.h"
#include "system/Device.h"

namespace vantrel {

static constinit Logger Log("GameWindow");

namespace {

constexpr int32_t Mouse = 0;  // The id of the mouse. Fingers have higher ids.

/// Returns true if Ctrl is pressed. `modifiers` are the keys that SDL reports together with another key. On some
/// keyboards, Ctrl and Alt together type special characters, so ignore Ctrl if Alt is also pressed.
bool HasCtrl(int32_t modifiers) noexcept { return modifiers & KMOD_CTRL && !(modifiers & KMOD_ALT); }

/// Reports whether the player holds Shift or Ctrl. Call this together with each key or click.
void ReportModifiers(int32_t modifiers) {
    if (modifiers & KMOD_SHIFT) Input::ReportKey(InputKey::Shift);
    if (HasCtrl(modifiers)) Input::ReportKey(InputKey::Ctrl);
}

/// Returns true for the letters of keyboards that aren't Latin, such as Russian ones.
bool IsForeignLetter(SDL_Keycode key) noexcept { return key > 127 && !(key & SDLK_SCANCODE_MASK); }

/// Converts a key of the library SDL to a key of the engine. Returns nothing for keys that the engine doesn't use.
std::optional<InputKey> KeyOf(const SDL_Keysym& key) noexcept {
    // Ctrl and one of these letters is a command, such as "copy".
    if (HasCtrl(key.mod)) {
        // On a Russian keyboard, use the position of the key instead of its letter.
        switch (IsForeignLetter(key.sym) ? SDLK_a + (key.scancode - SDL_SCANCODE_A) : key.sym) {
        case SDLK_a: return InputKey::SelectAll;
        case SDLK_c: return InputKey::Copy;
        case SDLK_x: return InputKey::Cut;
        case SDLK_v: return InputKey::Paste;
        case SDLK_y: return InputKey::Redo;
        case SDLK_z: return key.mod & KMOD_SHIFT ? InputKey::Redo : InputKey::Undo;
        }
    }
    switch (key.sym) {
    case SDLK_ESCAPE:
    case SDLK_AC_BACK: return InputKey::Back;
    case SDLK_MENU:
    case SDLK_APPLICATION: return InputKey::Menu;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: return InputKey::Enter;
    case SDLK_LEFT: return InputKey::Left;
    case SDLK_RIGHT: return InputKey::Right;
    case SDLK_UP: return InputKey::Up;
    case SDLK_DOWN: return InputKey::Down;
    case SDLK_HOME: return InputKey::Home;
    case SDLK_END: return InputKey::End;
    case SDLK_BACKSPACE: return InputKey::Backspace;
    case SDLK_DELETE: return InputKey::Delete;
    case SDLK_TAB: return InputKey::Tab;
    default: return {};
    }
}

/// Returns true if the key's action repeats while the key is held down.
bool Repeats(InputKey key) noexcept {
    return key != InputKey::Back && key != InputKey::Menu && key != InputKey::Enter && key != InputKey::Tab;
}

/// Marks a free entry of `Window::_fingers`, whose finger was lifted.
constexpr SDL_FingerID NoFinger = -1;

class Window {
public:
    explicit Window(const WindowSettings& settings);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    void HandleEvents();
    void ShowPicture();

private:
    [[noreturn]] static void Fail(const char* what) {
        throw DeviceException(Format("{0}: {1}", what, String(SDL_GetError())));
    }
    void Handle(const SDL_Event& event);
    void HandleFinger(const SDL_TouchFingerEvent& event);
    void HandleWindowEvent(const SDL_WindowEvent& event);
    void FitScreen();
    void SetSeen(bool isSeen) {
        _drawing->SetSeen(isSeen);
        EngineApplication::SetSeen(isSeen);
    }
    void SetFullScreen(bool isOn) {
        if (SDL_SetWindowFullscreen(_window, isOn ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0))
            Log.WarnFormat("SetFullScreen: {0}", String(SDL_GetError()));
    }
    /// Converts a position in the window from pixels of SDL to the engine's coordinates. SDL counts rows from the upper
    /// edge, and the engine from the lower edge. 0.5 is the centre of a pixel.
    static Vector2 PositionOf(int32_t x, int32_t y) noexcept {
        return {static_cast<float>(x) + 0.5f, static_cast<float>(Screen::Height() - y) - 0.5f};
    }

    SDL_Window* _window = nullptr;
    const bool _isRemembered;
    const Ref<SoftwareDrawing> _drawing = New<SoftwareDrawing>();
    const Action<bool> _onFullScreen{[this](bool isOn) { SetFullScreen(isOn); }};
    std::vector<SDL_FingerID> _fingers;  // SDL's ids; the game's number of a finger is its index + 1
    bool _isMouseDown = false;
    bool _isSecondButtonDown = false;
    bool _isPictureOutdated = true;  // true if the whole picture must be drawn again
};

/// Returns the factor by which the window must be reduced to fit the display. Returns 1 if it fits. For the window of
/// the game itself, returns more than 1 if the display has room for a larger one.
float FittingScale(const WindowSettings& settings) {
    SDL_Rect usable;
    if (SDL_GetDisplayUsableBounds(0, &usable)) return 1;
    // Leave some space around the window.
    const float largest = 0.9f * std::min(static_cast<float>(usable.w) / static_cast<float>(settings.Width),
                                          static_cast<float>(usable.h) / static_cast<float>(settings.Height));
    if (settings.IsRemembered && largest > 1) return largest;
    return usable.w >= settings.Width && usable.h >= settings.Height ? 1 : largest;
}

/// Opens the window. If that fails, throws an exception.
Window::Window(const WindowSettings& settings) : _isRemembered(settings.IsRemembered) {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // otherwise SDL also reports fingers as mouse events
    // The picture is painted by the processor, so copy it directly to the window instead of passing it to the graphics
    // card first.
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    // By default, SDL would prevent the screen saver.
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    // The game doesn't draw the text that an input method is still composing, for example for Chinese. So let the
    // desktop show it.
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");
    // Without a display, SDL would open an invisible window.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO)) Fail("There is no display");
    const float scale = FittingScale(settings);
    const auto fitting = [scale](int32_t size) { return static_cast<int32_t>(static_cast<float>(size) * scale); };
    WindowPlace place{
        {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, fitting(settings.Width), fitting(settings.Height)}};
    if (_isRemembered) place = WindowPlace::Load(place.Rect);
    _window = SDL_CreateWindow(settings.Title.CStr(), place.Rect.x, place.Rect.y, place.Rect.w, place.Rect.h,
                               SDL_WINDOW_RESIZABLE | (place.IsMaximized ? SDL_WINDOW_MAXIMIZED : 0));
    if (!_window) {
        const String error = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw DeviceException(Format("The window can't be opened: {0}", error));
    }
    if (place.IsFullScreen) FullScreen::ChangeFullScreenMode(true);
    if (FullScreen::IsOn()) SetFullScreen(true);
    FullScreen::Changed().Subscribe(_onFullScreen);
    FitScreen();
    SDL_StartTextInput();
    Drawing::Use(_drawing);
}

Window::~Window() {
    if (_isRemembered) WindowPlace::Store(_window);
    if (Drawing::Current() == _drawing) Drawing::Use(nullptr);
    FullScreen::Changed().Unsubscribe(_onFullScreen);
    SDL_DestroyWindow(_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::FitScreen() {
    int width = 0, height = 0;
    SDL_GetWindowSize(_window, &width, &height);
    Screen::SetSize(width, height);
    _isPictureOutdated = true;
}

void Window::HandleEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        EngineApplication::ReportInput();
        Handle(event);
    }
}

/// Passes an event of the window to the engine.
void Window::Handle(const SDL_Event& event) {
    switch (event.type) {
    case SDL_QUIT: return EngineApplication::Quit();
    case SDL_APP_LOWMEMORY: return EngineApplication::MemoryLow().Dispatch();
    case SDL_WINDOWEVENT: return HandleWindowEvent(event.window);
    case SDL_MOUSEMOTION: {
        const auto place = PositionOf(event.motion.x, event.motion.y);
        if (_isSecondButtonDown) Input::ReportTouch(Input::SecondButton, TouchPhase::Moved, place);
        return _isMouseDown ? Input::ReportTouch(Mouse, TouchPhase::Moved, place) : Input::ReportHover(place);
    }
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        const auto place = PositionOf(event.button.x, event.button.y);
        const bool isDown = event.type == SDL_MOUSEBUTTONDOWN;
        if (event.button.button == SDL_BUTTON_RIGHT && isDown != _isSecondButtonDown) {
            _isSecondButtonDown = isDown;
            // The right button can drag but not click. `Cancelled` ends the press without a click.
            return Input::ReportTouch(Input::SecondButton, isDown ? TouchPhase::Began : TouchPhase::Cancelled, place);
        }
        if (event.button.button != SDL_BUTTON_LEFT) return;
        _isMouseDown = isDown;
        if (isDown) ReportModifiers(SDL_GetModState());
        // Call `ReportHover` first, so that the engine knows that the touch comes from a mouse. After a click, a mouse
        // still points at the button, but a finger doesn't.
        Input::ReportHover(place);
        return Input::ReportTouch(Mouse, _isMouseDown ? TouchPhase::Began : TouchPhase::Ended, place);
    }
    case SDL_MOUSEWHEEL: return Input::ReportWheel({event.wheel.preciseX, event.wheel.preciseY});
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: return HandleFinger(event.tfinger);
    case SDL_TEXTINPUT: return Input::ReportText(event.text.text);
    case SDL_KEYDOWN:
        if (event.key.keysym.sym == SDLK_F11 && !event.key.repeat)
            return FullScreen::ChangeFullScreenMode(!FullScreen::IsOn());
        // SDL also reports a letter of a Russian keyboard as text if Ctrl is pressed.
        if (HasCtrl(event.key.keysym.mod) && IsForeignLetter(event.key.keysym.sym)) SDL_FlushEvent(SDL_TEXTINPUT);
        // While a key is held down, SDL reports it again and again. Only some keys may react to this.
        if (const auto key = KeyOf(event.key.keysym); key && (!event.key.repeat || Repeats(*key))) {
            Input::ReportKey(*key);
            ReportModifiers(event.key.keysym.mod);
        }
        return;
    }
}

/// Reports a touch. SDL gives fingers arbitrary ids, but the game numbers them from 1. The number is the position of
/// the finger in `_fingers`. If a finger is lifted, its number is free for the next new finger.
void Window::HandleFinger(const SDL_TouchFingerEvent& event) {
    const bool isNew = event.type == SDL_FINGERDOWN;
    // Find the entry of this finger. For a new finger, find an entry with `NoFinger` or add one.
    auto finger = std::ranges::find(_fingers, isNew ? NoFinger : event.fingerId);
    if (finger == _fingers.end()) {
        if (!isNew) return;
        finger = _fingers.insert(finger, NoFinger);
    }
    *finger = event.type == SDL_FINGERUP ? NoFinger : event.fingerId;
    auto phase = TouchPhase::Moved;
    if (event.type == SDL_FINGERDOWN) phase = TouchPhase::Began;
    if (event.type == SDL_FINGERUP) phase = TouchPhase::Ended;
    Input::ReportTouch(
        static_cast<int32_t>(finger - _fingers.begin()) + 1, phase,
        {event.x * static_cast<float>(Screen::Width()), (1 - event.y) * static_cast<float>(Screen::Height())});
}

/// Reacts to changes of the window, for example to a new size.
void Window::HandleWindowEvent(const SDL_WindowEvent& event) {
    switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: return FitScreen();
    case SDL_WINDOWEVENT_EXPOSED: _isPictureOutdated = true; return;
    // The mouse has left the window, so it no longer points at anything. Report a position outside of the window. But
    // while its button is down, the player may be dragging something, and this continues outside of the window.
    case SDL_WINDOWEVENT_LEAVE:
        if (!_isMouseDown) Input::ReportHover({-1, -1});
        return;
    case SDL_WINDOWEVENT_MINIMIZED:
    case SDL_WINDOWEVENT_HIDDEN: return SetSeen(false);
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_SHOWN: return SetSeen(true);
    case SDL_WINDOWEVENT_FOCUS_GAINED: return EngineApplication::Focused().Dispatch(true);
    case SDL_WINDOWEVENT_FOCUS_LOST: return EngineApplication::Focused().Dispatch(false);
    }
}

/// Copies the picture of the last frame to the window. To save time, copies only the parts that have changed.
void Window::ShowPicture() {
    if (!EngineApplication::IsSeen()) return;
    const auto& picture = _drawing->Screen();
    auto* surface = SDL_GetWindowSurface(_window);
    if (!surface) Fail("The window has no surface");
    // The size of the window has changed during the frame, so the picture no longer fits. Don't show it. The next frame
    // draws a picture with the new size.
    if (surface->w != picture.Width() || surface->h != picture.Height()) {
        _isPictureOutdated = true;
        return;
    }
    const std::vector<PixelRect> whole{{0, 0, surface->w, surface->h}};
    const auto& changedParts = _isPictureOutdated ? whole : _drawing->Painted();
    if (changedParts.empty()) return;
    const auto format = surface->format->format;
    // In the picture, each pixel stores red before blue. Most windows store blue before red. For these windows,
    // SwapRedAndBlue() is faster than SDL's conversion, which supports all formats.
    const bool hasSwappedColors = format == SDL_PIXELFORMAT_RGB888 || format == SDL_PIXELFORMAT_ARGB8888;
    std::vector<SDL_Rect> rects;
    for (const auto& changed : changedParts) {
        const int32_t width = changed.right - changed.left;
        // SDL counts rows from the upper edge, the picture counts them from the lower edge.
        rects.push_back({changed.left, surface->h - changed.top, width, changed.top - changed.bottom});
        auto* target = static_cast<uint8_t*>(surface->pixels) + ptrdiff_t{rects.back().y} * surface->pitch +
                   ptrdiff_t{changed.left} * surface->format->BytesPerPixel;
        for (int32_t y = changed.top - 1; y >= changed.bottom; --y, target += surface->pitch) {
            const auto* source = picture.Pixels().data() + static_cast<size_t>(y) * picture.Width() + changed.left;
            if (hasSwappedColors)
                PixelRows::Best().SwapRedAndBlue(reinterpret_cast<Color32*>(target), source, width);
            else if (SDL_ConvertPixels(width, 1, SDL_PIXELFORMAT_RGBA32, source, width * 4, format, target,
                                       surface->pitch))
                Fail("The window can't show the picture");
        }
    }
    if (SDL_UpdateWindowSurfaceRects(_window, rects.data(), static_cast<int>(rects.size())))
        Fail("The window can't show the picture");
    _isPictureOutdated = false;
}

std::unique_ptr<Window>& CurrentWindow() {
    static auto& window = *new std::unique_ptr<Window>();
    return window;
}

void HandleEvents() {
    if (CurrentWindow()) CurrentWindow()->HandleEvents();
}
void ShowPicture() {
    if (CurrentWindow()) CurrentWindow()->ShowPicture();
}

}

// Steps with a lower number run earlier at the same frame point. HandleEvents() must run before `Input::Begin` (-10),
// which needs the new events. ShowPicture() must run after the cameras have drawn the picture (0).
VANTREL_FRAME_STEP(PointerEvents, &HandleEvents, -20)
VANTREL_FRAME_STEP(Cameras, &ShowPicture, 10)
VANTREL_FRAME_STEP(Reset, &GameWindow::Close)

void GameWindow::Open(const WindowSettings& settings) {
    Close();
    CurrentWindow() = std::make_unique<Window>(settings);
}
void GameWindow::Close() { CurrentWindow() = nullptr; }
bool GameWindow::IsOpen() noexcept { return CurrentWindow() != nullptr; }

void GameWindow::SetCursorPlace(const Rect& pixels) {
    if (!IsOpen()) return;
    // SDL counts rows from the upper edge.
    const auto toWhole = [](float number) { return static_cast<int32_t>(std::lround(number)); };
    const SDL_Rect rect{toWhole(pixels.x), Screen::Height() - toWhole(pixels.y + pixels.height), toWhole(pixels.width),
                        toWhole(pixels.height)};
    SDL_SetTextInputRect(&rect);
}

}
