// Tests the game with a player who taps, swipes, types and uses keys at random. If a test fails, its message contains
// the seed, which repeats the same actions:
//     VANTREL_SEED=7 VANTREL_STEPS=20000 VANTREL_FAULTS=1 VANTREL_BEGINNER=1 ./test app 'RandomPlay*'
// VANTREL_FEATURE=-vip switches off a feature. Without the minus, it switches on a feature. VANTREL_CLOSELY=1 compares
// the client with the server after each step. VANTREL_SLEEPS=1 lets hours and days pass between some steps.
// VANTREL_LATENCY=300 delays each answer by 300 milliseconds.
// The second test starts the game VANTREL_STARTS times and does VANTREL_STEPS steps each time. Some of the server's
// answers have a valid signature but wrong content:
//     VANTREL_SEED=1 VANTREL_STARTS=60 VANTREL_STEPS=100 ./test app 'RandomPlay*Wrong*'
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <deque>
#include <random>

#include "app/Differences.h"
#include "app/ScreenPlayer.h"
#include "core/AppModel.h"
#include "engine/application/EngineApplication.h"
#include "engine/device/Screen.h"
#include "engine/input/Pointers.h"
#include "engine/widgets/Selectable.h"
#include "model/economy/FutureCityCommands.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/SectorSettings.h"
#include "support/FromNames.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

int SettingOr(const char* name, int usual) {
    const char* value = std::getenv(name);
    return value ? std::atoi(value) : usual;
}

/// Makes the server refuse, delay, cut and repeat some of its answers.
constexpr const char* Faults = R"([
    {"Method": "*", "Skip": 9, "Count": 1, "Refuse": true}, {"Method": "*", "Skip": 9, "Count": 1, "DropAnswer": true},
    {"Method": "*", "Skip": 9, "Count": 1, "Status": 502}, {"Method": "*", "Skip": 9, "Count": 1, "CutAfter": 90},
    {"Method": "*", "Skip": 9, "Count": 1, "Copies": 2}, {"Method": "*", "Skip": 9, "Count": 1, "Corrupt": "Body"}])";

class RandomPlayer {
public:
    RandomPlayer(ScreenPlayer& player, uint32_t seed) : _player(player), _random(seed) {}

    void DoSomething() {
        const int32_t choice = Below(100);
        if (choice < 70)
            TapOnSomething();
        else if (choice < 76)
            Do("tap", Somewhere(), &ScreenPlayer::TapAt);
        else if (choice < 79)
            UseTwoFingers();
        else if (choice < 81)
            Do("turn the wheel", Somewhere(), [this](Vector2 at) {
                Input::ReportHover(at);
                Input::ReportWheel({0, static_cast<float>(Below(9) - 4)});
                Engine::Frame();
            });
        else if (choice < 82)
            Resize();
        else if (choice < 90)
            Do("swipe from", Somewhere(), [this](Vector2 at) { ScreenPlayer::Swipe(at, Somewhere()); });
        else if (choice < 92)
            Press(InputKey::Back);
        else if (choice < 95)
            Type();
        else
            for (int32_t frames = Below(90); frames > 0; --frames) Engine::Frame();
        if (EngineApplication::IsQuitting()) ComeBack();
        for (int32_t frames = Below(8); frames > 0; --frames) Engine::Frame();
    }

    void Note(std::string step) {
        _steps.push_back(std::move(step));
        if (_steps.size() > 15) _steps.pop_front();
    }
    void NoteError(const std::string& error) {
        _errors.push_back(std::to_string(_player.clock->Elapsed().TotalSeconds()) + " " +
                          error.substr(0, error.find('\n')));
        if (_errors.size() > 12) _errors.pop_front();
    }
    /// Returns the last actions and errors, which help to find the cause of a fault.
    std::string Steps() const {
        std::string steps;
        for (const auto& step : _steps) steps += "\n  " + step;
        for (const auto& error : _errors) steps += "\n  logged " + error;
        return steps;
    }

private:
    int32_t Below(int32_t end) { return static_cast<int32_t>(_random() % static_cast<uint32_t>(end)); }
    Vector2 Somewhere() {
        return {static_cast<float>(Below(Screen::Width())), static_cast<float>(Below(Screen::Height()))};
    }

    void Do(const std::string& what, Vector2 at, const std::function<void(Vector2)>& act) {
        const auto node = Pointers::HitAt(at).node;
        Note(what + " " + std::to_string(std::lround(at.x)) + " " + std::to_string(std::lround(at.y)) +
                         (node ? " on " + std::string(node->Path().View()) : ""));
        act(at);
    }

    void TapOnSomething() {
        std::vector<Vector2> places;
        std::vector<Canvas::VisibleGraphic> shown;
        for (auto* canvas : Canvas::AllRoots()) {
            canvas->CollectGraphics(shown);
            for (const auto& each : shown) {
                const auto widget = each.graphic->Node()->Get<Selectable>();
                if (!widget || !widget->CanBeUsed()) continue;
                const auto at = ScreenPlayer::PlaceOf(*widget->Node());
                const auto hit = Pointers::HitAt(at).node;
                if (hit && hit->IsBelow(widget->Node())) places.push_back(at);
            }
        }
        if (places.empty()) return Engine::Frame();
        Do("tap", places[static_cast<size_t>(Below(static_cast<int32_t>(places.size())))], &ScreenPlayer::TapAt);
    }

    /// Moves or taps with two fingers at the same time.
    void UseTwoFingers() {
        const std::array from{Somewhere(), Somewhere()};
        const bool areTaps = Below(2) == 0;
        const std::array to{areTaps ? from[0] : Somewhere(), areTaps ? from[1] : Somewhere()};
        for (size_t finger : {0, 1}) {
            Do(areTaps ? "tap by one of two at" : "pull by one of two from", from[finger], [&](Vector2 at) {
                Input::ReportTouch(static_cast<int32_t>(finger) + 1, TouchPhase::Began, at);
            });
            for (int32_t frames = Below(3); frames > 0; --frames) Engine::Frame();
        }
        for (const float part : {0.5f, 1.0f}) {
            Engine::Frame();
            for (size_t finger : {0, 1})
                Input::ReportTouch(static_cast<int32_t>(finger) + 1, TouchPhase::Moved,
                                 from[finger] + (to[finger] - from[finger]) * part);
        }
        for (size_t finger : {0, 1}) {
            Engine::Frame();
            Input::ReportTouch(static_cast<int32_t>(finger) + 1, TouchPhase::Ended, to[finger]);
        }
        Engine::Frame();
    }

    void Resize() {
        static constexpr std::pair<int32_t, int32_t> Sizes[] = {
            {540, 960}, {1366, 768}, {300, 900}, {700, 700}, {1600, 500}};
        const auto [width, height] = Sizes[static_cast<size_t>(Below(std::size(Sizes)))];
        Note("resize to " + std::to_string(width) + " x " + std::to_string(height));
        Screen::SetSize(width, height);
        Engine::Frame();
    }

    void Press(InputKey key) {
        Note("key " + std::to_string(static_cast<int>(key)));
        Input::ReportKey(key);
        Engine::Frame();
        Engine::Frame();
    }

    void Type() {
        static constexpr const char* Texts[] = {"10",  "0", "-5", "999999999999", "Fort Nowhere", "Überfall 攻撃",
                                                "{0}", " "};
        const auto* text = Texts[Below(std::size(Texts))];
        Note(std::string("type ") + text);
        Input::ReportText(text);
        Press(InputKey::Enter);
    }

    void ComeBack() {
        Note("quit and start again");
        _player.Quit();
        _player.Start();
    }

    ScreenPlayer& _player;
    std::mt19937 _random;
    std::deque<std::string> _steps, _errors;
};

/// Returns true if the error is a normal result of the faults above.
bool ComesOfFaults(const std::string& error) {
    return std::ranges::any_of(std::initializer_list<const char*>{"WebException", "Invalid response signature",
                                                                  "The server refused"},
                               [&](const char* mark) { return error.find(mark) != error.npos; });
}

/// Returns true if the error is a refusal that the client can't foresee. Only the server counts armies and scouts,
/// knows the codes of gifts, renews the quests of the day, and remembers what was bought this week. The payment service
/// refuses a purchase with the status 400. If the player leaves a question open for hours (`sleeps`), the construction
/// that they want to cancel may be finished.
bool IsForThePlayer(const std::string& error, bool sleeps) {
    return error.find("Moving limit reached") != error.npos || error.find("Bad code") != error.npos ||
           error.find("The quest is no longer open") != error.npos ||
           error.find("This product was bought this week") != error.npos ||
           error.find("The server answered with status 400") != error.npos ||
           (sleeps && error.find("Object not found or not constructing") != error.npos);
}

bool IsPlaying() {
    return AppViewModel::AppView()->CurrentScene() == SceneId::Main && !AppViewModel::WaitingView()->Active;
}

TEST(RandomPlayTest, WhateverIsTappedBothSidesAgree) {
    const int seed = SettingOr("VANTREL_SEED", 1), steps = SettingOr("VANTREL_STEPS", 150);
    const bool hasFaults = SettingOr("VANTREL_FAULTS", 0) != 0, isWatched = SettingOr("VANTREL_CLOSELY", 0) != 0;
    SCOPED_TRACE("VANTREL_SEED=" + std::to_string(seed));
    setenv("BROWSER", "true", 1);  // Prevents that a browser opens.
    const bool isBeginner = SettingOr("VANTREL_BEGINNER", 0) != 0, sleeps = SettingOr("VANTREL_SLEEPS", 0) != 0;
    std::vector<std::string> features;
    if (!isBeginner)
        features.push_back(SignInParameter<FutureCitySettings>(
            "fcs",
            R"({"Enabled":1,"RequiredUserLevel":10,"RequiredRaidLocationMaxWonLevel":2,
                "FutureLocationRefreshItemEnabled":1})"));
    if (const char* feature = std::getenv("VANTREL_FEATURE")) features.emplace_back(feature);
    ScreenPlayer player(features, isBeginner);
    player.isNew = false;  // random taps can't complete a tutorial
    player.Enter();
    player.SetLatency(TimeSpan::FromMilliseconds(SettingOr("VANTREL_LATENCY", 0)));
    if (!isBeginner) {
        New<OpenFutureCityCmd>()->Execute();
        // The city opens a moment later. Until then, a tap on the button beside the base could open it a second time.
        player.Await([] { return AppModel::ReadUser().FutureCity().FutureCityAvailable(); });
    }
    RandomPlayer random(player, static_cast<uint32_t>(seed));
    const int patience = hasFaults ? 5000 : 600;  // in frames
    const auto start = player.clock->Elapsed();
    const int before = player.RequestCount();
    // The client notices lost answers, and help from allies, at the next successful refresh.
    const auto awaitAgreement = [&] {
        std::vector<std::string> differences;
        for (int frames = 0; frames < patience && (frames == 0 || !differences.empty()); frames += 60) {
            if (frames == 60) player.server.Post("faults", "[]");
            ScreenPlayer::PlayFrames(60 * (frames > 0));
            player.TellTime();
            differences = DifferencesFrom(player.server, 5);
        }
        return differences;
    };
    for (int i = 0; i < steps; ++i) {
        if (hasFaults && i % 100 == 0) player.server.Post("faults", Faults);
        if (sleeps && i % 40 == 39) {
            static constexpr int Hours[] = {1, 4, 9, 26, 90};
            const int hours = Hours[static_cast<size_t>(i / 40 + seed) % std::size(Hours)];
            random.Note("sleep for " + std::to_string(hours) + " hours");
            player.clock->Sleep(TimeSpan::FromHours(hours));
        }
        random.DoSomething();
        for (const auto& error : player.TakeErrors()) {
            ASSERT_TRUE(IsForThePlayer(error, sleeps) || (hasFaults && ComesOfFaults(error)))
                << error << "\nafter" << random.Steps();
            random.NoteError(error);
        }
        if (!isWatched || !IsPlaying()) continue;
        ASSERT_THAT(awaitAgreement(), testing::IsEmpty()) << "after" << random.Steps() << "\nOn the screen:\n"
                                                     << ScreenPlayer::Read();
    }
    EXPECT_LT(player.RequestCount() - before, 5 * (player.clock->Elapsed() - start).TotalSeconds());

    player.server.Post("faults", "[]");
    for (int i = 0; i < 3000 && !IsPlaying(); ++i) {
        random.DoSomething();
        for (const auto& error : player.TakeErrors()) random.NoteError(error);
    }
    ASSERT_TRUE(IsPlaying()) << "The player never gets back into the game after" << random.Steps();
    EXPECT_THAT(awaitAgreement(), testing::IsEmpty()) << "after" << random.Steps();
    if (hasFaults) player.TakeErrors();
}

/// A wrong answer may make its command fail. It must not crash the client or prevent the next start.
TEST(RandomPlayTest, WrongAnswersEndNothing) {
    const int first = SettingOr("VANTREL_SEED", 1), steps = SettingOr("VANTREL_STEPS", 40);
    setenv("BROWSER", "true", 1);
    for (int seed = first; seed < first + SettingOr("VANTREL_STARTS", 2); ++seed) {
        SCOPED_TRACE("VANTREL_SEED=" + std::to_string(seed));
        ScreenPlayer player;
        player.isNew = false;
        RandomPlayer random(player, static_cast<uint32_t>(seed));
        const auto lie = [&] {
            std::string rules;
            for (int i = 0; i < 8; ++i)
                rules += (i ? R"(, {"Skip": )" : R"({"Skip": )") + std::to_string((seed + i) % 4) +
                         R"(, "Count": 1, "Lie": )" + std::to_string(seed) + "}";
            player.server.Post("faults", "[" + rules + "]");
        };
        const auto enter = [&] {
            for (int i = 0; i < 400 && !IsPlaying(); ++i) {
                for (const char* way :
                     {"ErrorPopup/Box/Buttons/0", "AlertPopup/Box/Answers/First", "ServerSelectionPopup/Box/Answers/Ok",
                      "AuthorizationPopup/Box/Form/Answers/Back", "AuthorizationPopup/Box/Ways/Continue",
                      "AuthorizationPopup/Box/Ways/NewGame", "Intro/Buttons/NewGame"}) {
                    if (!ScreenPlayer::Shows(way)) continue;
                    ScreenPlayer::TapAt(ScreenPlayer::PlaceOf(way));
                    break;
                }
                ScreenPlayer::PlayFrames(10);
            }
        };
        lie();
        player.Start();
        enter();
        for (int i = 0; i < steps; ++i) {
            if (i % 20 == 0) lie();
            random.DoSomething();
        }
        player.server.Post("faults", "[]");
        player.Quit();
        player.Start();
        enter();
        ASSERT_TRUE(IsPlaying())
            << "The player never gets back into the game:\n" << ScreenPlayer::Read() << random.Steps();
        player.TakeErrors();
    }
}

}
}
