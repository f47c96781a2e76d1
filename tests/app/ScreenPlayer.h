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

/// Somebody who plays the game by what he sees, with a finger, against a game server of his own. Each frame takes 34
/// milliseconds of the game's time, for the client and for the server, however long the machine needs for it.
class ScreenPlayer {
public:
    /// `features` are parameters of the sign-in. "-vip" leaves one out, and "--big" is an option of the server.
    explicit ScreenPlayer(const std::vector<std::string>& features = {}, bool isBeginner = false);
    ~ScreenPlayer();

    void Start();
    /// As a new player, until the sector is shown.
    void Enter();
    void Quit();
    /// Lets client and server play on side by side, in steps of ten seconds.
    void PlayOn(int seconds);
    /// Plays this many frames. Use it to check that nothing happens. To wait for something, use `Await`.
    static void PlayFrames(int count);

    /// Makes frames until it is so; a test that waits in vain tells where.
    void Await(const std::function<bool()>& isSo, std::source_location where = std::source_location::current());
    void Await(std::string_view node, std::source_location where = std::source_location::current());
    void Await(std::string_view node, std::string_view text,
               std::source_location where = std::source_location::current());
    void AwaitGone(std::string_view node, std::source_location where = std::source_location::current());
    void AwaitScene(SceneId scene, std::source_location where = std::source_location::current());
    static bool Shows(std::string_view node) { return static_cast<bool>(SceneNode::Find(node)); }
    /// Texts are told in English here, whatever the player's language.
    static bool Shows(std::string_view node, std::string_view text);
    /// Whether the text is among those below the node.
    static bool Tells(std::string_view node, std::string_view text);
    /// The texts on the screen, or those below a node: a line for each line, "Money | 5,000", from top to bottom.
    static std::string Read(std::string_view node = "");

    /// In the middle of the node, as soon as it is there, stands still and nothing covers it. Until it takes the tap.
    /// What lies further down a page is scrolled into view.
    void Tap(std::string_view node, std::source_location where = std::source_location::current());
    /// Whatever bears this caption, in the player's language.
    void TapCaption(std::string_view key, std::source_location where = std::source_location::current());
    /// On the screen.
    static Vector2 PlaceOf(std::string_view node);
    static Vector2 PlaceOf(const SceneNode& node);
    /// From the lower left corner.
    static void TapAt(Vector2 at);
    /// Where this place of a screen of 540 x 960 is here: as far from the middle.
    static Vector2 Scaled(Vector2 at);
    static void Swipe(Vector2 from, Vector2 to);
    static void PressBack();
    /// "SOON" in a record becomes the time in three days.
    static std::string Dated(std::string json);
    /// Into build/pictures. NAME.txt beside the picture lists what is wrong with its looks, NAME.texts what it says.
    /// Fails if a text is missing that tests/data/pictures.txt lists for this picture. To see the same elsewhere:
    ///     VANTREL_SCREEN=1366x768 LANG=de_DE.UTF-8 ./test --quick app 'BankScreensTest*'
    /// Taken once everything has come to its place, and without a notice that lies over it, if that isn't wanted.
    void TakePicture(std::string_view name, bool withNotice = false);

    /// The address to sign in at, as the program takes it.
    std::string Address() const;
    /// The server's clock goes to where the client's is, as it does with each request.
    void TellTime();
    /// So far.
    int RequestCount() const;
    /// From now on each answer takes so long, in the game's time. Usually that waits for them.
    void SetLatency(TimeSpan latency);
    /// What `errors` holds, which is empty then, and what the server refused or doesn't know. Nothing of that may be
    /// left in the end.
    std::vector<std::string> TakeErrors();
    /// One that has to come, by a part of it.
    void AwaitError(std::string_view part, std::source_location where = std::source_location::current());

    /// He wants to be taught the game.
    bool isNew;
    const TestFolder folder;
    SandboxServer server;
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<SteppedClock> usingClock{clock};
    const Ref<SoftwareDrawing> drawing = New<SoftwareDrawing>();
    std::unique_ptr<Game> game;
    /// What the log tells as an error, commands that the client itself refused, and templates that ask for what there
    /// isn't.
    std::vector<std::string> errors;

    /// The end of each frame.
    static void GoOn();

private:
    std::vector<std::string> Arguments(const std::vector<std::string>& features, bool isBeginner) const;
    void Note(const std::string& error);
    void NoteRecord(const String& record);
    void Draw(std::string_view name, bool withNotice);

    const Ref<TimedWeb> _web;
    const Using<IWeb> _usingWeb;
    std::string _obstacle;  // to the tap that is tried
    std::mutex _lock;       // of `errors`
    const Action<const String&, const ExceptionRef&> _onError = [this](const String& message, const ExceptionRef& e) {
        Note(std::string((e ? e->ToString() : message).View()));
    };
    const Action<const String&> _onRecord = [this](const String& record) { NoteRecord(record); };
};

}
