// Measures frames of the whole game in three screen sizes, first while nothing happens and then while a finger drags
// the picture.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "app/ScreenPlayer.h"
#include "engine/device/Screen.h"
#include "engine/graphics/CanvasGroup.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserEditGuard.h"
#include "screens/forms/FeatureStates.h"
#include "screens/scene/sectorview/Weather.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

// Plays the game up to a chosen place, then measures 100 frames at rest and 100 frames during a
// drag. GoTo() brings the player there and waits; only then does Frames() set the screen size and
// put TimedDrawing around the real drawing. Each frame is timed with three clocks: elapsed time,
// CPU time of the calling thread and CPU time of the whole process. The results go into counters,
// as the time of the benchmark itself covers all frames together.
double Milliseconds(clockid_t clock) {
    timespec now;
    clock_gettime(clock, &now);
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

/// Measures the time that the main thread spends on drawing.
class TimedDrawing final : public Implements<Object, IDrawing> {
public:
    explicit TimedDrawing(const Ref<SoftwareDrawing>& drawing) : _drawing(drawing) {}

    void DrawFrame() override {
        const double start = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
        _drawing->DrawFrame();
        // Holds the last frame only, so Frames() reads it directly after each Engine::Frame().
        Spent = Milliseconds(CLOCK_THREAD_CPUTIME_ID) - start;
    }
    void Draw(const Camera& camera) override { _drawing->Draw(camera); }
    void Fade(float seconds) override { _drawing->Fade(seconds); }
    bool IsFading() const override { return _drawing->IsFading(); }

    double Spent = 0;

private:
    const Ref<SoftwareDrawing> _drawing;
};

// Marches is the map with 100 marches on it, List is a mail form with 100 reports.
enum Place { Base, Rain, Map, Marches, List };

/// Sends marches from the player's base to one target. All of them are visible.
void SendMarches(int count) {
    auto user = AppModel::EditUser();
    for (int i = 0; i < count; ++i) {
        const auto march = user.Units().CreateUnit(AppModel::UserId(), 1004, MapObjectTypeId::UserOrLocation);
        const auto payload = New<TroopsPayload>();
        payload->Order = TroopsOrderId::Robbery;
        payload->Troops = New<Troops>();
        march->SetPayload(payload);
        // The start times lie 15 seconds apart. The last one, for i = 99, is 1,485 seconds ago,
        // which is less than the 30 minutes of the trip. So all marches are still on their way.
        march->MoveForward(user.Normalization().Time() - TimeSpan::FromSeconds(15 * i), TimeSpan::FromMinutes(30));
        user.Units().Add(march);
    }
}

void GoTo(ScreenPlayer& player, Place place) {
    // Turn off the changing weather, so that it rains exactly when the benchmark needs it.
    const auto weather = SceneNode::Find("Slot1")->GetInParents<WeatherControl>();
    weather->SetEnabled(false);
    weather->RainPlane->Node()->SetActive(place == Rain);
    weather->RainPlane->Alpha = 1;
    if (place == Map || place == Marches) {
        player.Tap("Buttons/Map");
        player.Await([] { return ScreenPlayer::Shows("Locations/Location/Upright"); });
    }
    if (place == Marches) SendMarches(100);
    if (place == List) {
        for (int i = 0; i < 100; ++i)
            player.server.Post("mail",
                               R"({"TypeId": "TechnologyResearched", "TechnologyId": 1060, "TechnologyLevel": 1})");
        AppViewModel::Forms()->Open(New<MailState>(MailTab::ScientificReports));
    }
    // Wait until everything is loaded.
    const auto end = Milliseconds(CLOCK_MONOTONIC) + 1500;
    player.Await([end] { return Milliseconds(CLOCK_MONOTONIC) > end; });
}

void Frames(benchmark::State& state, Place place) {
    // The height follows from the width at 9:16, so 540 gives 960 and 1080 gives 1920.
    const auto width = static_cast<int32_t>(state.range(0)), height = width * 16 / 9;
    ScreenPlayer player;
    player.Enter();
    GoTo(player, place);
    Screen::SetSize(width, height);
    const auto timed = New<TimedDrawing>(player.drawing);
    Drawing::Use(timed);
    // Ten frames at the new size pass unmeasured, so that one-time work after the change doesn't
    // enter the results.
    for (int i = 0; i < 10; ++i) Engine::Frame();
    const auto measure = [&](const std::string& name, const std::function<void(int)>& before) {
        std::vector<double> whole, own, drawing, allThreads;
        for (int i = 0; i < 100; ++i) {
            before(i);
            const double start = Milliseconds(CLOCK_MONOTONIC), spent = Milliseconds(CLOCK_THREAD_CPUTIME_ID),
                         process = Milliseconds(CLOCK_PROCESS_CPUTIME_ID);
            Engine::Frame();
            allThreads.push_back(Milliseconds(CLOCK_PROCESS_CPUTIME_ID) - process);
            whole.push_back(Milliseconds(CLOCK_MONOTONIC) - start);
            own.push_back(Milliseconds(CLOCK_THREAD_CPUTIME_ID) - spent);
            drawing.push_back(timed->Spent);
        }
        const auto median = [](std::vector<double>& all) {
            // Puts the value with index 50 of the 100 in its sorted place, which is enough for a
            // median. It reorders the list, which doesn't matter to the minimum taken later.
            std::ranges::nth_element(all, all.begin() + 50);
            return all[50];
        };
        state.counters[name + " ms"] = median(whole);
        state.counters[name + " least"] = std::ranges::min(whole);
        state.counters[name + " CPU"] = median(own);
        state.counters[name + " drawing"] = median(drawing);
        state.counters[name + " CPU of all threads"] = median(allThreads);
    };
    for (auto _ : state) {
        measure("still", [](int) {});
        Vector2 finger{static_cast<float>(width) / 2, static_cast<float>(height) / 2};
        Input::ReportTouch(0, TouchPhase::Began, finger);
        measure("dragged", [&](int i) {
            // Turns around every 25 frames: 25 steps of (3, 5) move the finger by (75, 125), and
            // the next 25 bring it back. After 100 frames it is in the middle again and has not
            // left even the smallest screen of 540 x 960.
            finger = finger + Vector2{i / 25 % 2 ? -3.0f : 3.0f, i / 25 % 2 ? -5.0f : 5.0f};
            Input::ReportTouch(0, TouchPhase::Moved, finger);
        });
        Input::ReportTouch(0, TouchPhase::Ended, finger);
    }
    // The next run calls GoTo() before it sets its own size, so the size of this run must not
    // stay.
    Screen::SetSize(540, 960);
}
// One iteration is enough because it already contains 200 measured frames. More would only
// overwrite the counters.
#define SIZES ->ArgName("width")->Arg(540)->Arg(810)->Arg(1080)->Iterations(1)->Unit(benchmark::kMillisecond)
BENCHMARK_CAPTURE(Frames, Base, Base) SIZES;
BENCHMARK_CAPTURE(Frames, Rain, Rain) SIZES;
BENCHMARK_CAPTURE(Frames, Map, Map) SIZES;
BENCHMARK_CAPTURE(Frames, Marches, Marches) SIZES;
BENCHMARK_CAPTURE(Frames, List, List) SIZES;

}
}
