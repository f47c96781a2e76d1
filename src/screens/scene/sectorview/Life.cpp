#include "screens/scene/sectorview/Life.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/graphics/Graphic.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "engine/nodes/Waits.h"
#include "screens/scene/sectorview/Weather.h"
#include "system/Random.h"
#include "system/System.h"
#include "view/fx/Movement.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(Traveller, Component, FIELD(Route), FIELD(Speed), FIELD(Start), FIELD(Pause), FIELD(GoesBack), FIELD(Hop))
VANTREL_TYPE(Pulse, Component, FIELD(Low), FIELD(Seconds))
VANTREL_TYPE(Sway, Component, FIELD(Angle), FIELD(Waves))
VANTREL_TYPE(Drift, Component,
    FIELD(Way), FIELD(Size), FIELD(Growth), FIELD(Seconds), FIELD(Opacity), FIELD(Step), FIELD(Field))

static constexpr float StepSeconds = 0.1f;
static constexpr float TwoPi = 2 * std::numbers::pi_v<float>;

Ref<IWaitCondition> NextStep(float seconds) {
    return New<WaitForSeconds>(seconds - std::fmod(EngineFrame::Current().Time, seconds));
}

bool IsBaseSeen() { return !AppViewModel::Forms()->CurrentForm(); }

/// Returns a random number from 0 to 1.
static float GetRandomPart() { return static_cast<float>(System::Random().NextDouble()); }
static float GetRandomBetween(Vector2 limits) { return limits.x + (limits.y - limits.x) * GetRandomPart(); }

void Traveller::WhenEnabled() {
    Show(GoesBack);
    StartRoutine(Run());
}

std::vector<Vector3> Traveller::FindRoute() {
    std::vector<Vector3> corners;
    if (Route)
        for (const auto& corner : Route->Children()) corners.push_back(corner->Transform()->Position());
    return corners;
}

void Traveller::Show(bool isShown) const {
    if (const auto picture = Node()->Get<SpriteRenderer>()) picture->SetEnabled(isShown);
}

/// Makes the picture more transparent near the start and the end of the route.
void Traveller::FadeNearEnds(float travelled, float routeLength) const {
    constexpr float FadeLength = 1.5f;
    const float fromEnd = std::min(travelled, routeLength - travelled);
    if (const auto picture = Node()->Get<SpriteRenderer>())
        picture->Color.a = std::clamp(fromEnd / FadeLength, 0.0f, 1.0f);
}

/// Moves a vehicle or person along its route again and again, with a pause after each journey. If `GoesBack` is true,
/// every second journey leads back to the start. Otherwise the node fades out at the end, and the next journey begins
/// at the start again.
Routine Traveller::Run() {
    const auto transform = Node()->Transform();
    const auto size = transform->LocalScale();
    const float width = std::abs(size.x);
    float startPart = GetRandomBetween(Start);
    for (bool isOnWayBack = false;; isOnWayBack = GoesBack && !isOnWayBack) {
        auto corners = FindRoute();
        if (isOnWayBack) std::ranges::reverse(corners);
        float routeLength = 0, passed = 0;  // `passed` is the length of the finished sections
        for (size_t i = 1; i < corners.size(); ++i) routeLength += (corners[i] - corners[i - 1]).Length();
        if (corners.size() > 1) Show(true);
        for (size_t i = 1; i < corners.size(); ++i) {
            const auto from = corners[i - 1], way = corners[i] - from;
            // The picture faces to the right, so mirror it for movements to the left.
            transform->SetLocalScale({way.x < 0 ? -width : width, size.y, size.z});
            const float length = way.Length();
            float travelled = length * startPart;
            startPart = 0;
            for (int32_t step = 0; travelled < length; travelled += Speed * StepSeconds, ++step) {
                const bool isUp = step % 4 < 2;
                transform->SetPosition(from + way * (travelled / length) + Vector3{0, isUp ? Hop : 0, 0});
                if (!GoesBack) FadeNearEnds(passed + travelled, routeLength);
                // Wait for the next step, or longer if the movement is paused.
                do co_yield NextStep(StepSeconds);
                while (!Movement::IsOn() || !IsBaseSeen());
            }
            passed += length;
        }
        Show(GoesBack);
        co_yield New<WaitForSeconds>(GetRandomBetween(Pause));
    }
}

Routine Pulse::Run() {
    const auto graphic = Node()->Get<Graphic>();
    for (;;) {
        const float wave = 0.5f + 0.5f * std::cos(EngineFrame::Current().Time / Seconds * TwoPi);
        auto color = graphic->Color();
        color.a = Movement::IsOn() ? Low + (1 - Low) * wave : 1;
        graphic->SetColor(color);
        do co_yield NextStep(StepSeconds);
        while (!IsBaseSeen());
    }
}

/// Returns the phase of the wind, from 0 to 2 pi. It is the same for all objects. It grows faster in the rain, and it
/// is a sum, so that nothing jumps when the strength of the rain changes.
static float GetWindPhase() {
    static float phase = 0, lastTime = 0;
    const float now = EngineFrame::Current().Time;
    const float passed = std::max(now - std::exchange(lastTime, now), 0.0f);
    return phase = std::fmod(phase + 0.8f * (1 + WeatherControl::Strength()) * passed, TwoPi);
}

void Sway::WhenCreated() { _calmAngles = Node()->Transform()->LocalAngles(); }

/// Lets the node lean while a gust passes it. Between two gusts it stands still, so most trees don't move at the same
/// time. If the player has turned animations off, there is no wind.
Routine Sway::Run() {
    const auto transform = Node()->Transform();
    const auto picture = Node()->Get<SpriteRenderer>();
    for (;;) {
        float angle = 0, wave = 0;
        if (Movement::IsOn()) {
            const float phase = GetWindPhase();
            // The gusts pass from left to right, so they reach places on the right later.
            const float gust = std::max(6 * std::sin(phase - 0.3f * transform->Position().x) - 5, 0.0f);
            const float flutter = 0.7f + 0.3f * std::sin(5 * phase);
            angle = Angle * (1 + WeatherControl::Strength()) * gust * flutter;
            wave = 5 * phase / TwoPi;  // five waves pass over a flag between two gusts
        }
        transform->SetLocalAngles(_calmAngles - Vector3{0, 0, angle});
        if (const int32_t count = Waves.Count(); count > 0)
            picture->Sprite = Waves[static_cast<int32_t>(wave * static_cast<float>(count)) % count];
        // The rain moves at each step, so faster movements cost little then.
        do co_yield NextStep(WeatherControl::Rains() ? StepSeconds : 2 * StepSeconds);
        while (!IsBaseSeen());
    }
}

std::optional<Vector3> Drift::FindStart() {
    const float angle = TwoPi * GetRandomPart();
    const float distance = std::sqrt(GetRandomPart());  // so that the points are evenly distributed over the ellipse
    return Vector3{Field.x * distance * std::cos(angle), Field.y * distance * std::sin(angle), 0};
}

/// All children move in the same way, one after the other. If the player has turned animations off, they are invisible.
Routine Drift::Run() {
    struct Thing {
        Link<SpriteRenderer> picture;
        std::optional<Vector3> start;
        float part = 1;  // the progress of its movement, from 0 to 1
    };
    std::vector<Thing> things;
    for (const auto& picture : Node()->GetAllBelow<SpriteRenderer>(/*alsoInactive=*/true)) things.push_back({picture});
    const auto count = static_cast<float>(things.size());
    for (float time = Seconds * GetRandomPart();; time += Step) {
        for (size_t i = 0; i < things.size(); ++i) {
            auto& [picture, start, part] = things[i];
            const float before =
                std::exchange(part, std::fmod(time / Seconds + static_cast<float>(i) / count, 1.0f));
            if (part < before) start = FindStart();
            // A thing appears quickly and fades towards the end.
            picture->Color.a = Movement::IsOn() && start ? Opacity * std::min(part * 6, 1 - part * part) : 0;
            if (!start) continue;
            const auto& transform = picture->Node()->Transform();
            // Smoke rises steadily, but the wind carries it to the side faster and faster.
            transform->SetLocalPosition(*start + Vector3{Way.x * part * part, Way.y * part, 0});
            const float size = Size * (1 + (Growth - 1) * part);
            transform->SetLocalScale({size, size, 1});
        }
        do co_yield NextStep(Step);
        while (!IsBaseSeen());
    }
}

}
