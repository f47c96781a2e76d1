#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <source_location>

#include "app/Game.h"
#include "base/Exception.h"
#include "core/AppModel.h"
#include "engine/Engine.h"
#include "engine/drawing/SoftwareDrawing.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Text.h"
#include "model/config/StaticData.h"
#include "support/SandboxServer.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"
#include "system/Web.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

class TimedWeb;

/// Plays the whole game in a test, against its own local game server. It finds nodes on the screen, reads texts and
/// taps buttons. Each frame advances the clocks of the client and the server by 34 milliseconds, however long the
/// machine needs for it.
///
/// A parameter `node` is the name of a node or the end of its path, such as "BioreactorForm/Window". Functions that
/// wait throw after 3000 frames. The exception says where the test waited and what was on the screen.
class ScreenPlayer {
public:
    /// `features` are parameters of the sign-in, which switch on features. "-vip" switches off the feature "vip". Words
    /// that begin with "--", such as "--big", are options of the server.
    explicit ScreenPlayer(const std::vector<std::string>& features = {}, bool isBeginner = false);
    ~ScreenPlayer();

    /// Starts the client. Its first screen may not be loaded yet.
    void Start();
    /// Starts the client, begins a new game and waits until the base is shown.
    void Enter();
    void Quit();
    /// Claims the rewards of completed quests until the main screen shows the next quest.
    void ClaimRewards();
    /// Lets time pass for the client and the server, in steps of ten seconds.
    void PlayOn(int seconds);
    /// Plays this many frames. Use it to check that nothing happens. To wait for something, use `Await`.
    static void PlayFrames(int count);

    /// Plays frames until `isSo` returns true, or until the node exists and shows this text.
    void Await(const std::function<bool()>& isSo, std::source_location where = std::source_location::current());
    void Await(std::string_view node, std::source_location where = std::source_location::current());
    void Await(std::string_view node, std::string_view text,
               std::source_location where = std::source_location::current());
    void AwaitGone(std::string_view node, std::source_location where = std::source_location::current());
    /// Waits until the scene is loaded. From then on, the test can open screens.
    void AwaitScene(SceneId scene, std::source_location where = std::source_location::current());
    static bool Shows(std::string_view node) { return static_cast<bool>(SceneNode::Find(node)); }
    /// Returns true if the node has this text. Give the text in English, even if the player uses another language.
    static bool Shows(std::string_view node, std::string_view text);
    /// Returns true if the text is part of what is shown in the node. Give the text in English.
    static bool Tells(std::string_view node, std::string_view text);
    /// Returns the visible texts of a node, or of the whole screen, from top to bottom. Texts beside each other are in
    /// one line, such as "Money | 5,000".
    static std::string Read(std::string_view node = "");

    /// Taps the middle of a node. Waits until the node exists, stands still, can be used and isn't covered. Scrolls the
    /// page if the node is outside of the visible part.
    void Tap(std::string_view node, std::source_location where = std::source_location::current());
    /// Taps the node that shows the text with this key.
    void TapCaption(std::string_view key, std::source_location where = std::source_location::current());
    /// Taps an input field and replaces its text.
    void Type(std::string_view node, const String& text, std::source_location where = std::source_location::current());
    /// Returns the position of the middle of a node on the screen, in pixels.
    static Vector2 PlaceOf(std::string_view node);
    static Vector2 PlaceOf(const SceneNode& node);
    /// Taps a position, which is counted in pixels from the lower left corner.
    static void TapAt(Vector2 at);
    /// Converts a position on a screen of 540 x 960 pixels to the same position on the current screen.
    static Vector2 Scaled(Vector2 at);
    static void Swipe(Vector2 from, Vector2 to);
    static void PressBack();
    static void PressEnter();
    /// Replaces "SOON" in a JSON text by a date in three days.
    static std::string Dated(std::string json);
    /// Saves a picture of the screen as build/pictures/NAME.png. Waits until animations have ended, and closes the
    /// notification at the top of the screen unless `withNotice` is true. NAME.txt lists faults of the layout, and
    /// NAME.texts the visible texts. The test fails if a text is missing that tests/data/pictures.txt lists for this
    /// picture. To take the pictures with another screen size or language:
    ///     VANTREL_SCREEN=1366x768 VANTREL_LANGUAGE=de ./test app 'BankScreensTest*'
    void TakePicture(std::string_view name, bool withNotice = false);

    /// Returns the address of the game server, as the client expects it in its options.
    std::string Address() const;
    /// Sets the server's clock to the time of the client. Each request does this too.
    void TellTime();
    /// Returns the number of requests that the client has sent.
    int RequestCount() const;
    /// Delays all further answers by this time of the game's clock. Without a latency, no time passes until the answer.
    void SetLatency(TimeSpan latency);
    /// Returns all errors and the requests that the server refused, and forgets them. The test fails if there are
    /// errors at its end, so call this if a test expects some.
    std::vector<std::string> TakeErrors();
    /// Waits for an error that contains this text, and removes it from the errors.
    void AwaitError(std::string_view part, std::source_location where = std::source_location::current());

    /// True if the player plays the tutorial.
    bool isNew;
    const TestFolder folder;
    SandboxServer server;
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<SteppedClock> usingClock{clock};
    const Ref<SoftwareDrawing> drawing = New<SoftwareDrawing>();
    std::unique_ptr<Game> game;
    /// Errors in the client's log, and commands that the client refused. The test fails if any are left at its end.
    std::vector<std::string> errors;

    /// Waits for the answers to all requests, and advances the clock. Called at the end of each frame.
    static void GoOn();

private:
    std::vector<std::string> Arguments(const std::vector<std::string>& features, bool isBeginner) const;
    void Note(const std::string& error);
    void NoteRecord(const String& record);
    void Draw(std::string_view name, bool withNotice);

    const Ref<TimedWeb> _web;
    const Using<IWeb> _usingWeb;
    std::string _obstacle;  // the reason why the current tap isn't possible yet
    std::mutex _lock;       // protects `errors`
    const Action<const String&, const ExceptionRef&> _onError = [this](const String& message, const ExceptionRef& e) {
        Note(std::string((e ? e->ToString() : message).View()));
    };
    const Action<const String&> _onRecord = [this](const String& record) { NoteRecord(record); };
};

}
