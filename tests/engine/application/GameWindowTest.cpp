/*
 * Sends window, finger and key events to the engine and checks what its input, application and
 * screen state report after the next frame. The fixture uses SDL's dummy video driver, so its
 * tests push events into SDL's queue and then call Frame() to have them handled. The last test
 * starts a display in memory instead and moves the window with real mouse and keyboard actions.
 * Windows, the environment and preferences are shared by the whole process, so the order of
 * opening, closing and resetting matters.
 */
#include <SDL.h>

#include "engine/EngineFixture.h"
#include "engine/application/DisplayServer.h"
#include "engine/application/EngineApplication.h"
#include "engine/application/GameWindow.h"
#include "engine/device/FullScreen.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"

namespace vantrel {
namespace {

/// A test with an invisible window. The test sends it the events of a phone.
class GameWindowTest : public EngineFixture {
protected:
    // The driver must be chosen before the window opens. The size of 200 by 100 is the basis of
    // the touch positions expected below.
    GameWindowTest() {
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        GameWindow::Open({.Width = 200, .Height = 100});
        Frame();
    }
    ~GameWindowTest() override {
        GameWindow::Close();
        unsetenv("SDL_VIDEODRIVER");
    }

    // SDL copies the event into its queue, so the address of a parameter is enough. A failed
    // ASSERT leaves just this function, and the calling test goes on.
    static void Push(SDL_Event event) { ASSERT_EQ(SDL_PushEvent(&event), 1) << SDL_GetError(); }
    // SDL gives positions as fractions of the window, measured from the top, while the engine
    // measures pixels from the bottom: 0.5, 0.25 becomes 0.5 * 200 = 100 and 100 - 0.25 * 100 =
    // 75.
    void Finger(SDL_EventType type, SDL_FingerID id, float x, float y) {
        SDL_Event event{};
        event.tfinger = {.type = type, .fingerId = id, .x = x, .y = y};
        Push(event);
        Frame();
    }
    static std::string Touches() {
        std::string all;
        for (const auto& touch : Input::Touches())
            all += Format("{0} {1} at {2},{3}; ", touch.id, touch.phase, touch.position.x, touch.position.y).View();
        return all;
    }
};

TEST_F(GameWindowTest, FollowsEachFinger) {
    Finger(SDL_FINGERDOWN, 70, 0.5f, 0.25f);
    EXPECT_EQ(Touches(), "1 Began at 100,75; ");
    Finger(SDL_FINGERDOWN, 90, 0, 1);
    EXPECT_EQ(Touches(), "1 Stationary at 100,75; 2 Began at 0,0; ");
    Finger(SDL_FINGERUP, 70, 0.5f, 0.5f);
    EXPECT_EQ(Touches(), "1 Ended at 100,50; 2 Stationary at 0,0; ");
    Finger(SDL_FINGERMOTION, 90, 0.25f, 1);
    EXPECT_EQ(Touches(), "2 Moved at 50,0; ");
    // The number 1 is free again since the first finger has ended, so the new finger gets it. The
    // list keeps the order of arrival, not of the numbers.
    Finger(SDL_FINGERDOWN, 110, 0, 0);
    EXPECT_EQ(Touches(), "2 Stationary at 50,0; 1 Began at 0,100; ");
}

TEST_F(GameWindowTest, KnowsTheCommandsOfARussianKeyboard) {
    const auto press = [&](SDL_Keycode letter, SDL_Scancode place, uint16_t modifiers, const char* text) {
        SDL_Event key{}, input{};
        key.key = {.type = SDL_KEYDOWN, .keysym = {.scancode = place, .sym = letter, .mod = modifiers}};
        Push(key);
        input.text.type = SDL_TEXTINPUT;
        SDL_strlcpy(input.text.text, text, sizeof(input.text.text));
        Push(input);
        Frame();
    };
    // The key's symbol is Cyrillic, so the command can be recognised only by the place of the key.
    // Its text must not be typed while it acts as a command.
    press(0x444, SDL_SCANCODE_A, KMOD_LCTRL, "ф");
    EXPECT_TRUE(Input::WentDown(InputKey::SelectAll));
    EXPECT_EQ(Input::Typed(), "");
    press(0x444, SDL_SCANCODE_A, KMOD_NONE, "ф");
    EXPECT_FALSE(Input::WentDown(InputKey::SelectAll));
    EXPECT_EQ(Input::Typed(), "ф");
    // Text can't be dropped just because Ctrl is down.
    press(SDLK_RIGHT, SDL_SCANCODE_RIGHT, KMOD_LCTRL, "한");
    EXPECT_EQ(Input::Typed(), "한") << "The last Korean syllable arrives together with the next key";
}

TEST_F(GameWindowTest, TellsHowTheProgramFares) {
    std::string told;
    const Action<bool> onPause([&](bool paused) { told += paused ? "paused; " : "back; "; });
    const Action<> onMemory([&] { told += "memory; "; });
    EngineApplication::Paused().Subscribe(onPause);
    EngineApplication::MemoryLow().Subscribe(onMemory);
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    // Both changes wait in the queue for a single Frame(), which must report them separately and
    // in order.
    for (const auto change : {SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_RESTORED}) {
        event.window.event = change;
        Push(event);
    }
    Push({.type = SDL_APP_LOWMEMORY});
    Frame();
    EngineApplication::Paused().Unsubscribe(onPause);
    EngineApplication::MemoryLow().Unsubscribe(onMemory);
    EXPECT_EQ(told, "paused; back; memory; ");
    EXPECT_FALSE(EngineApplication::IsQuitting());
    Push({.type = SDL_QUIT});
    Frame();
    EXPECT_TRUE(EngineApplication::IsQuitting());
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(EngineFixture, TheGamesWindowOpensAsThePlayerHasLeftIt) {
    const DisplayServer display(1920, 1200);  // also replaces the preferences
    // Size changes arrive as events, so each attempt needs a frame to handle them.
    const auto hasSize = [&](int32_t width, int32_t height) {
        return display.WaitUntil([&] {
            Frame();
            return Screen::Width() == width && Screen::Height() == height;
        });
    };
    const auto open = [] { GameWindow::Open({.Title = "Game", .IsRemembered = true}); };
    open();
    EXPECT_TRUE(hasSize(607, 1080));  // 90 % of the display's height
    display.Do("search --name Game windowmove 900 50 windowsize 700 800");
    EXPECT_TRUE(hasSize(700, 800));
    // Nothing closes the window before this second opening. The player's size and position must
    // survive it.
    open();
    EXPECT_TRUE(hasSize(700, 800));
    // The exit status of the pipeline is that of grep, so Do() throws if the position differs.
    display.Do("search --name Game getwindowgeometry | grep --quiet 'Position: 900,50 '");

    display.Do("search --name Game windowfocus key F11");
    EXPECT_TRUE(hasSize(1920, 1200));
    GameWindow::Close();
    // Resets the mode while no window is open. The full screen that follows can then come only
    // from what was remembered.
    FullScreen::ChangeFullScreenMode(false);
    open();
    EXPECT_TRUE(hasSize(1920, 1200));
    GameWindow::Close();
    FullScreen::ChangeFullScreenMode(false);

    // The last game had a larger display. The frame of its window was 10 pixels wide and 30 pixels high.
    System::Preferences().SetInt("GameWindow.IsFullScreen", 0);
    System::Preferences().SetString("GameWindow.Rect", "2500 1500 2200 800 10 30");
    open();
    // The frame must fit too: 1920 - 10 = 1910 pixels remain for the width, and the height of 800
    // fits. The position moves to 1920 - 1910 - 10 = 0 and 1200 - 800 - 30 = 370.
    EXPECT_TRUE(hasSize(1910, 800));
    display.Do("search --name Game getwindowgeometry | grep --quiet 'Position: 0,370 '");

    GameWindow::Close();
    System::Preferences().SetString("GameWindow.Rect", "0 0 1 1 10 30");
    open();
    EXPECT_TRUE(hasSize(607, 1080)) << "nobody would find the tiny window";
}

}
}
