#include "app/ScreenPlayer.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

#include "app/ChoiceCheck.h"
#include "app/LookCheck.h"
#include "app/Translation.h"
#include "core/EngineConsoleLogger.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "engine/FrameStep.h"
#include "engine/device/Screen.h"
#include "engine/drawing/Png.h"
#include "engine/input/Pointers.h"
#include "engine/input/ScreenPoint.h"
#include "engine/input/TapGuard.h"
#include "engine/scenes/Scenes.h"
#include "engine/widgets/InputField.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Selectable.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "net/ServerTimeManager.h"
#include "screens/quests/QuestsUtils.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "support/EndModel.h"
#include "system/Threads.h"
#include "view/binding/CommandBindings.h"
#include "view/fx/Movement.h"
#include "view/layout/EventCameraRayTracer.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/RefreshableContextQueue.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_FRAME_STEP(Freeing, &ScreenPlayer::GoOn, INT32_MAX)

namespace {

/// The game time of a frame. It must not be shorter than the longest time that the client waits between two frames,
/// because the clock stands still while it waits.
constexpr int64_t FrameMilliseconds = 34;
constexpr int Patience = 3000;  // in frames
/// The longest time that each frame waits for answers. If the game didn't wait on a busy machine, the server would
/// learn of the player's actions too late. With a latency, the game has to continue before the answers arrive.
constexpr std::chrono::milliseconds PatienceForAnswers{60'000}, PatienceForLateAnswers{4};

ScreenPlayer* current = nullptr;

/// Returns the statement that begins at this line of a source file.
std::string StatementAt(const std::source_location& where) {
    std::ifstream file(where.file_name());
    std::string line, statement;
    for (uint32_t i = 1; i < where.line() + 10 && std::getline(file, line); ++i) {
        if (i < where.line()) continue;
        statement += line + "\n";
        if (line.ends_with(";")) break;
    }
    return statement;
}

/// Returns the node that reacts to a tap at this position: a control, or an object in the scene behind the screen.
Link<SceneNode> TakerAt(Vector2 at) {
    const auto hit = Pointers::HitAt(at).node;
    auto taker = Pointers::FindHandler<IHandlesPointerDown>(hit);
    if (!taker) taker = Pointers::FindHandler<IHandlesPointerClick>(hit);
    const auto world = taker ? taker->Get<EventCameraRayTracer>() : nullptr;
    return world ? world->Raycast(at) : taker;
}

struct Seen {
    std::string text;
    float left, top, bottom;
};

/// Sets the position of a text on the screen. Returns false if the text isn't visible.
bool Place(const Canvas::VisibleGraphic& shown, const Camera* camera, Seen& seen) {
    const auto& vertices = shown.graphic->Mesh().Vertices;
    if (vertices.empty() || shown.alpha * shown.graphic->Color().a * shown.graphic->Tint().a < 0.05f) return false;
    const auto& toWorld = shown.graphic->Node()->Transform()->ToWorld();
    Vector2 min{INFINITY, INFINITY}, max{-INFINITY, -INFINITY};
    for (const auto& vertex : vertices) {
        const auto world = toWorld.Point(vertex.position);
        const auto at = Vector2::Of(camera ? camera->WorldToScreen(world) : world);
        min = {std::min(min.x, at.x), std::min(min.y, at.y)};
        max = {std::max(max.x, at.x), std::max(max.y, at.y)};
    }
    const auto middle = (min + max) * 0.5f;
    const Rect screen{0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
    if (!(camera ? camera->PixelRect() : screen).Contains(middle)) return false;
    for (const auto* mask = shown.mask; mask; mask = mask->OuterMask()) {
        const auto point = LocalPoint(*mask->Rectangle(), middle, camera);
        if (!point || !mask->Rectangle()->Rect().Contains(*point)) return false;
    }
    seen.left = min.x;
    seen.top = max.y;
    seen.bottom = min.y;
    return true;
}

}

/// Passes requests on to the real web. Sets the server's clock to the client's time before each request, and makes the
/// game wait for the answers.
class TimedWeb : public Implements<Object, IWeb> {
public:
    explicit TimedWeb(const SandboxServer& server) : _server(server) {}

    void Send(const Ref<WebRequest>& request) override {
        Begin(*request);
        _web.Send(request);
    }
    void SendHere(const Ref<WebRequest>& request) override {
        Begin(*request);
        _web.SendHere(request);
    }
    void Abort(const Ref<WebRequest>& request) override {
        _web.Abort(request);
        const std::lock_guard lock(_lock);
        _aborted.insert(request.Get());
        Deliver(TimeSpan::MaxValue());
    }

    /// Sets the server's clock to the client's time.
    void TellTime() {
        const std::lock_guard lock(_lock);
        const auto now = System::Clock().Elapsed();
        if (now == _told) return;
        try {
            _server.Post(
                "clock",
                R"({"Advance": ")" + std::to_string((now - _told).Ticks() / TimeSpan::TicksPerMillisecond) + R"(ms"})");
            _told = now;
        } catch (const std::exception&) {
            // The test has stopped the server. The next request tries again.
        }
    }
    void AwaitAnswers() {
        std::unique_lock lock(_lock);
        Deliver(System::Clock().Elapsed());
        // Late answers only arrive in later frames, so a longer wait would be useless.
        const auto patience = _latency == TimeSpan() ? PatienceForAnswers : PatienceForLateAnswers;
        const auto end = std::chrono::steady_clock::now() + patience;
        // A command can end without a request. This doesn't notify `_ended`, so check again after a millisecond.
        while (!IsIdle() && std::chrono::steady_clock::now() < end) _ended.wait_for(lock, std::chrono::milliseconds(1));
    }
    void DeliverLateAnswers() {
        const std::lock_guard lock(_lock);
        Deliver(TimeSpan::MaxValue());
    }
    int Count() const {
        const std::lock_guard lock(_lock);
        return _count;
    }
    void SetLatency(TimeSpan latency) {
        const std::lock_guard lock(_lock);
        _latency = latency;
    }

private:
    /// Returns true if no request is under way, and no command is preparing one on another thread.
    bool IsIdle() const {
        if (_underWay > 0) return false;
        // Commands that wait for a late answer are running too, but they can't end in this frame.
        const bool areAnswersLate = _latency != TimeSpan() || !_late.empty();
        return areAnswersLate || GameCmdCoordinator::GetRunningCommands().Count() == 0;
    }
    /// Delivers the delayed answers that are due at this time, each on its own thread.
    void Deliver(TimeSpan until) {
        for (auto late = _late.begin(); late != _late.end();) {
            if (late->first > until) {
                ++late;
                continue;
            }
            ++_underWay;
            std::thread(late->second).detach();
            late = _late.erase(late);
        }
    }
    void Begin(WebRequest& request) {
        TellTime();
        const std::lock_guard lock(_lock);
        ++_count;
        ++_underWay;
        request.OnFinished = [self = Ref<TimedWeb>(this), &request, finished = request.OnFinished](
                                 const auto& response, const auto& failure) {
            const auto finish = [self, held = Ref<WebRequest>(&request), finished, response, failure] {
                RunGuarded([&] { finished.SafeInvoke(response, failure); });
                const std::lock_guard lock(self->_lock);
                --self->_underWay;
                self->_ended.notify_all();
            };
            std::unique_lock lock(self->_lock);
            if (self->_latency == TimeSpan() || self->_aborted.contains(&request)) {
                lock.unlock();
                return finish();
            }
            --self->_underWay;
            self->_late.emplace_back(System::Clock().Elapsed() + self->_latency, finish);
            self->_ended.notify_all();
        };
    }

    const SandboxServer& _server;
    IWeb& _web = System::Web();
    mutable std::mutex _lock;
    std::condition_variable _ended;
    int _count = 0;
    int _underWay = 0;
    std::vector<std::pair<TimeSpan, std::function<void()>>> _late;  // delayed answers and when they arrive
    std::set<const WebRequest*> _aborted;  // their answers are delivered without delay
    TimeSpan _latency;
    TimeSpan _told = System::Clock().Elapsed();
};

ScreenPlayer::ScreenPlayer(const std::vector<std::string>& features, bool isBeginner)
    : isNew(isBeginner), server(Arguments(features, isBeginner)), _web(New<TimedWeb>(server)), _usingWeb(_web) {
    current = this;
    MainThread::Reset();
    QuestsUtils::ResetProperties();
    int width = 540, height = 960;
    if (const char* size = std::getenv("VANTREL_SCREEN")) std::sscanf(size, "%dx%d", &width, &height);
    Screen::SetSize(width, height);
    Drawing::Use(drawing);
    EngineConsoleLogger::ErrorAdded().Subscribe(_onError);
    EngineConsoleLogger::LogAdded().Subscribe(_onRecord);
}

ScreenPlayer::~ScreenPlayer() {
    if (game) Quit();
    EngineConsoleLogger::ErrorAdded().Unsubscribe(_onError);
    EngineConsoleLogger::LogAdded().Unsubscribe(_onRecord);
    EXPECT_EQ(TakeErrors(), std::vector<std::string>());
    Drawing::Use(nullptr);
    current = nullptr;
}

std::vector<std::string> ScreenPlayer::Arguments(const std::vector<std::string>& features, bool isBeginner) const {
    std::vector<std::string> arguments{"--rate", "0", "--state", std::string((folder.Path() + "/server.json").View())};
    if (isBeginner) arguments.emplace_back("--beginner");
    for (const auto& feature : features)
        if (feature.starts_with("--"))
            arguments.push_back(feature);
        else if (feature.starts_with('-'))
            arguments.insert(arguments.end(), {"--without", feature.substr(1)});
        else
            arguments.insert(arguments.end(), {"--feature", feature});
    return arguments;
}

void ScreenPlayer::Note(const std::string& error) {
    // On a slow machine, the client needs several steps to bring the state up to date.
    if (error.find("There is too much to make up for") != error.npos) return;
    const std::lock_guard lock(_lock);
    errors.push_back(error);
}

/// Adds commands that the client refused to the errors. The log contains them only as warnings. Ignores commands that
/// failed because of the server or the connection.
void ScreenPlayer::NoteRecord(const String& record) {
    const auto text = record.View().substr(0, record.View().find("\nLogged\n"));
    if (text.find(": ERROR, FaultDto") == text.npos) return;
    if (text.find("ClientLogicException") != text.npos || text.find("JsonException") != text.npos)
        Note(std::string(text.substr(0, text.find("\n  at "))));
}

std::vector<std::string> ScreenPlayer::TakeErrors() {
    try {
        std::istringstream refusals(server.Post("refusals", ""));
        for (std::string line; std::getline(refusals, line);)
            if (line.find('"') != line.npos) Note("The server refused" + line);
    } catch (const std::runtime_error&) {
        // The test has stopped the server.
    }
    const std::lock_guard lock(_lock);
    return std::exchange(errors, {});
}

void ScreenPlayer::AwaitError(std::string_view part, std::source_location where) {
    Await(
        [&] {
            auto all = TakeErrors();
            const bool isThere = std::erase_if(all, [&](const auto& each) { return each.find(part) != each.npos; }) > 0;
            for (const auto& other : all) Note(other);
            return isThere;
        },
        where);
}

void ScreenPlayer::TellTime() { _web->TellTime(); }
int ScreenPlayer::RequestCount() const { return _web->Count(); }
void ScreenPlayer::SetLatency(TimeSpan latency) { _web->SetLatency(latency); }

void ScreenPlayer::Start() {
    Drawing::Use(drawing);  // another ScreenPlayer may have replaced it
    game = std::make_unique<Game>(Options{.Server = Address(), .Tutorial = isNew});
    game->Start();
}

std::string ScreenPlayer::Address() const {
    const auto url = server.AuthUrl();
    return url.substr(0, url.rfind('/'));
}

void ScreenPlayer::PlayOn(int seconds) {
    for (int i = 0; i < seconds; i += 10) {
        clock->Advance(TimeSpan::FromSeconds(10));
        const auto now = AppModel::ServerTime().UtcNow();
        Await([now] {
            return GameCmdCoordinator::GetRunningCommands().Count() == 0 &&
                   AppModel::ReadUser().RawGameData()->NormalizationTime >= now;
        });
    }
    TellTime();
}

void ScreenPlayer::Enter() {
    Start();
    AwaitScene(SceneId::IntroLoading);
    Tap("Intro/Buttons/NewGame");
    AwaitScene(SceneId::Main);
    Await("Slot1/b_110");
}

void ScreenPlayer::ClaimRewards() {
    int frames = 0;
    Await([&] {
        // The next quest can be complete already, which the client notices some frames later.
        if (!Shows("Quests/Done/Reward")) return Shows("Quests/Next") && ++frames > 30;
        Tap("Quests/Done/Reward");
        Tap("QuestRewardPopup/Box/Ok");
        AwaitGone("QuestRewardPopup");
        return false;
    });
}

void ScreenPlayer::Quit() {
    game->Stop();
    game = nullptr;
    const int32_t width = Screen::Width(), height = Screen::Height();
    Engine::Reset();
    Screen::SetSize(width, height);  // `Reset` has set the default size
    AppViewModel::Reset();
    _web->DeliverLateAnswers();  // A request without its answer keeps its command alive, which would be a leak.
    EndModel();
    Locator::Reset();
    StaticData::SetCurrent(nullptr, {});
    MainThread::Reset();
}

void ScreenPlayer::GoOn() {
    if (!current) return;
    current->_web->AwaitAnswers();
    current->clock->AdvanceMilliseconds(FrameMilliseconds);
}

/// Refreshes the screen once more. If another thread used the player's state, the last frame may have shown old data.
static void Settle() {
    for (int i = 0; i < 100 && !MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan::MaxValue()); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    AppViewModel::RefreshQueue()->Refresh();
}

void ScreenPlayer::PlayFrames(int count) {
    for (int i = 0; i < count; ++i) Engine::Frame();
}

void ScreenPlayer::Await(const std::function<bool()>& isSo, std::source_location where) {
    for (int i = 0; i < Patience; ++i) {
        game->Frame();
        if (isSo()) return Settle();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));  // gives other threads time to work
    }
    Draw("Stuck", false);
    std::string text = std::string(where.file_name()) + ":" + std::to_string(where.line()) + " waits in vain:\n" +
                       StatementAt(where) + std::exchange(_obstacle, "") +
                       "\nOn the screen (build/pictures/Stuck.png):\n" + Read();
    for (const auto& error : errors) text += "\nLogged: " + error;
    throw TimeoutException(text);
}

void ScreenPlayer::Await(std::string_view node, std::source_location where) {
    Await([=] { return Shows(node); }, where);
}

void ScreenPlayer::Await(std::string_view node, std::string_view text, std::source_location where) {
    Await([=] { return Shows(node, text); }, where);
}

void ScreenPlayer::AwaitGone(std::string_view node, std::source_location where) {
    Await([=] { return !Shows(node); }, where);
}

void ScreenPlayer::AwaitScene(SceneId scene, std::source_location where) {
    Await(
        [scene] {
            const auto loaded = Scenes::Active();
            return AppViewModel::AppView()->CurrentScene() == scene && loaded &&
                   loaded->Index() == static_cast<int32_t>(scene);
        },
        where);
}

bool ScreenPlayer::Shows(std::string_view node, std::string_view text) {
    const auto found = SceneNode::Find(node);
    if (!found) return false;
    const auto shown = found->Get<Text>();
    if (!shown) throw InvalidOperationException(std::string(node) + " has no text of its own; maybe its caption has");
    const auto texts = Translations(text);
    return std::ranges::find(texts, shown->GetText().View()) != texts.end();
}

bool ScreenPlayer::Tells(std::string_view node, std::string_view text) {
    const auto all = Read(node);
    return std::ranges::any_of(Translations(text), [&](const auto& each) { return all.find(each) != all.npos; });
}

std::string ScreenPlayer::Read(std::string_view node) {
    const auto top = node.empty() ? nullptr : SceneNode::Find(node);
    if (!node.empty() && !top) throw InvalidOperationException("There is no " + std::string(node));
    std::vector<Seen> all;
    std::vector<Canvas::VisibleGraphic> shown;
    for (auto* canvas : Canvas::AllRoots()) {
        const auto camera = canvas->Mode() == CanvasMode::ScreenOverlay ? nullptr
                            : canvas->WorldCamera()                     ? canvas->WorldCamera()
                                                                        : Camera::Main();
        canvas->CollectGraphics(shown);
        for (const auto& each : shown) {
            const auto* text = dynamic_cast<const Text*>(each.graphic);
            if (!text || (top && !text->Node()->IsBelow(top))) continue;
            Seen seen{.text = std::string(text->GetText().View())};
            if (Place(each, camera.Get(), seen)) all.push_back(seen);
        }
    }
    std::ranges::stable_sort(all, std::greater(), &Seen::top);
    std::string lines;
    for (auto line = all.begin(); line != all.end();) {
        // A text belongs to the line if its middle is above the bottom of the first text.
        const auto end = std::find_if(line, all.end(),
                                      [&](const Seen& other) { return (other.top + other.bottom) / 2 < line->bottom; });
        std::stable_sort(line, end, [](const Seen& a, const Seen& b) { return a.left < b.left; });
        for (; line != end; ++line) lines += line->text + (line + 1 == end ? "\n" : " | ");
    }
    return lines;
}

void ScreenPlayer::Tap(std::string_view path, std::source_location where) {
    std::optional<Vector2> before;
    const auto isFree = [&] {
        const auto node = SceneNode::Find(path);
        if (!node) return _obstacle = "There is no " + std::string(path), false;
        if (AppViewModel::WaitingView()->Active) return _obstacle = "The game waits", false;
        const auto at = PlaceOf(path);
        if (TapGuard::Ignores(at)) return _obstacle = "The screen has just changed", false;
        // Lists that a camera scrolls never stand perfectly still, so tiny movements are ignored.
        if (const auto last = std::exchange(before, at); !last || (*last - at).Length() > 0.5f)
            return _obstacle = "It moves", false;
        const auto taker = TakerAt(at);
        _obstacle = "There lies " + (taker ? std::string(taker->Path().View()) : "nothing");
        if (!taker || !(taker->IsBelow(node) || node->IsBelow(taker))) {
            // The node is outside of the visible part of a page, or a bar covers it.
            const auto page = node->GetInParents<ScrollView>();
            const auto hit = Pointers::HitAt(at).node;
            const auto height = static_cast<float>(Screen::Height());
            if (page && (!hit || !hit->IsBelow(page->Content->Node())) && std::abs(height / 2 - at.y) > height / 8) {
                const float way = std::clamp(height / 2 - at.y, -height / 3, height / 3);
                Swipe({at.x, height / 2 - way / 2}, {at.x, height / 2 + way / 2});
                if (page) page->StopMoving();  // otherwise the page would scroll past the node
            }
            return false;
        }
        if (const auto click = taker->Get<OnClickBinding>(); click && click->IsContextBusy())
            return _obstacle = "The screen waits for an answer", false;
        _obstacle += ", which is switched off";
        const auto widget = taker->Get<Selectable>();
        return !widget || widget->CanBeUsed();
    };
    Await(
        [&] {
            if (!isFree()) return false;
            const auto taker = TakerAt(*before);
            Input::ReportTouch(0, TouchPhase::Began, *before);
            Engine::Frame();
            // The press may have changed the screen. Then the tap must not reach another node.
            const bool isTaken = taker && TakerAt(*before) == taker && !TapGuard::Ignores(*before);
            Input::ReportTouch(0, isTaken ? TouchPhase::Ended : TouchPhase::Cancelled, *before);
            Engine::Frame();
            return isTaken;
        },
        where);
    _obstacle.clear();
}

void ScreenPlayer::Type(std::string_view node, const String& text, std::source_location where) {
    Tap(node, where);
    const auto field = SceneNode::Find(node)->Get<InputField>();
    if (!field) throw InvalidOperationException(std::string(node) + " isn't an input field");
    field->SelectRange(0, INT32_MAX);
    Input::ReportText(text);
    Engine::Frame();
}

void ScreenPlayer::TapCaption(std::string_view key, std::source_location where) {
    const auto text = Localized(String(key));
    std::string path;
    Await(
        [&] {
            std::vector<Canvas::VisibleGraphic> shown;
            for (auto* canvas : Canvas::AllRoots()) {
                canvas->CollectGraphics(shown);
                for (const auto& each : shown)
                    if (const auto* caption = dynamic_cast<const Text*>(each.graphic);
                        caption && caption->GetText() == text)
                        path = caption->Node()->Path().View();
            }
            return !path.empty();
        },
        where);
    Tap(path, where);
}

Vector2 ScreenPlayer::PlaceOf(std::string_view path) {
    const auto node = SceneNode::Find(path);
    if (!node) throw InvalidOperationException("There is no " + std::string(path));
    return PlaceOf(*node);
}

Vector2 ScreenPlayer::PlaceOf(const SceneNode& node) {
    const auto* rectangle = RectTransform::Of(&node);
    const Vector3 center = rectangle ? rectangle->Rect().Center() : Vector2();
    const auto middle = node.Transform()->ToWorld().Point(center);
    const auto findCamera = [&]() -> const Camera* {
        for (const auto* camera : Camera::AllActive())
            if (camera->Depth > 0 && camera->Sees(node.Layer())) return camera;
        return nullptr;
    };
    const auto* canvas = rectangle ? &node.GetInParents<Canvas>()->Root() : nullptr;
    const bool isInWorld = !canvas || (canvas->Mode() == CanvasMode::World && !canvas->WorldCamera());
    const auto* camera = isInWorld ? findCamera() : canvas->WorldCamera().Get();
    return Vector2::Of(camera ? camera->WorldToScreen(middle) : middle);
}

void ScreenPlayer::TapAt(Vector2 at) {
    while (TapGuard::Ignores(at)) Engine::Frame();
    for (const auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
        Input::ReportTouch(0, phase, at);
        Engine::Frame();
    }
}

Vector2 ScreenPlayer::Scaled(Vector2 at) {
    const Vector2 middle{static_cast<float>(Screen::Width()) / 2, static_cast<float>(Screen::Height()) / 2};
    return middle + (at - Vector2{270, 480}) * (middle.y / 480);
}

void ScreenPlayer::Swipe(Vector2 from, Vector2 to) {
    Input::ReportTouch(0, TouchPhase::Began, from);
    for (const float part : {0.3f, 0.7f, 1.0f}) {
        Engine::Frame();
        Input::ReportTouch(0, TouchPhase::Moved, from + (to - from) * part);
    }
    Engine::Frame();
    Input::ReportTouch(0, TouchPhase::Ended, to);
    Engine::Frame();
}

static void Press(InputKey key) {
    Input::ReportKey(key);
    Engine::Frame();
}

void ScreenPlayer::PressBack() { Press(InputKey::Back); }
void ScreenPlayer::PressEnter() { Press(InputKey::Enter); }

std::string ScreenPlayer::Dated(std::string json) {
    constexpr std::time_t Day = 86'400;  // the server's clock starts at noon
    const auto soon = std::to_string((std::time(nullptr) / Day * Day + Day / 2 + 3 * Day) * 1000);
    for (size_t at; (at = json.find("SOON")) != json.npos;) json.replace(at, 4, soon);
    return json;
}

/// Returns the texts that a picture must contain, from tests/data/pictures.txt. They are in English, and another screen
/// size may hide some.
static std::vector<std::string> TextsOf(std::string_view picture) {
    std::vector<std::string> texts;
    const auto language = Localizer::Instance();
    if (!language || !language->Locale().StartsWith("en") || std::getenv("VANTREL_SCREEN")) return texts;
    std::ifstream file("tests/data/pictures.txt");
    const auto start = std::string(picture) + ": ";
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(start)) texts.push_back(line.substr(start.size()));
    return texts;
}

void ScreenPlayer::TakePicture(std::string_view name, bool withNotice) {
    Draw(name, withNotice);
    std::ofstream("build/pictures/" + std::string(name) + ".texts") << Read();
    for (const auto& text : TextsOf(name)) {
        for (int i = 0; i < 60 && !Tells("", text); ++i) Engine::Frame();  // numbers may still count up
        if (!Tells("", text)) Note(std::string(name) + " lacks the text from tests/data/pictures.txt: " + text);
    }
    for (const auto& fault : ChoiceCheck::Faults()) Note(std::string(name) + ": " + fault);
}

void ScreenPlayer::Draw(std::string_view name, bool withNotice) {
    for (int i = 0; i < 6 || (i < 60 && Movement::IsAnimating()); ++i) {
        if (!withNotice) AppViewModel::Notifications()->CloseSync(PopupType::TopNotificationPopup);
        Engine::Frame();
    }
    std::filesystem::create_directories("build/pictures");
    const std::string file = "build/pictures/" + std::string(name);
    std::ofstream(file + ".png", std::ios::binary) << Png::Write(drawing->Screen());
    const auto faults = LookCheck::Faults(drawing->Screen());
    std::ofstream list(file + ".txt");
    for (const auto& fault : faults) list << fault << '\n';
    for (const auto& fault : LookCheck::NewAmong(faults)) Note(std::string(name) + ": " + fault);
}

}
