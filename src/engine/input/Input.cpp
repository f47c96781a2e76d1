#include "engine/input/Input.h"

#include <algorithm>
#include <string>

#include "base/Exception.h"
#include "engine/FrameStep.h"

namespace vantrel {

VANTREL_FRAME_STEP(PointerEvents, &Input::Begin, -10)
VANTREL_FRAME_STEP(Reset, &Input::Clear)

namespace {

struct TouchChange {
    int32_t id;
    TouchPhase phase;
    Vector2 position;
};

struct State {
    std::vector<Touch> touches;
    std::vector<TouchChange> newChanges;
    Vector2 pointer;
    Vector2 wheel, newWheel;
    uint32_t wentDown = 0, newlyDown = 0;  // one bit for each key
    String typed = "";
    std::string newText;
    Vector3 acceleration;
    bool hasMouse = false;
};
State& GetState() {
    static auto& state = *new State();
    return state;
}

constexpr uint32_t Bit(InputKey key) noexcept { return 1u << static_cast<int32_t>(key); }
constexpr bool HasEnded(const Touch& touch) noexcept {
    return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
}

}

int32_t Input::TouchCount() noexcept { return static_cast<int32_t>(GetState().touches.size()); }
const std::vector<Touch>& Input::Touches() noexcept { return GetState().touches; }
const Touch& Input::TouchAt(int32_t index) {
    if (index < 0 || index >= TouchCount()) ThrowIndexOutOfRange();
    return GetState().touches[static_cast<size_t>(index)];
}
bool Input::HasMouse() noexcept { return GetState().hasMouse; }
Vector2 Input::Pointer() noexcept { return GetState().pointer; }
Vector2 Input::Wheel() noexcept { return GetState().wheel; }
bool Input::WentDown(InputKey key) noexcept { return GetState().wentDown & Bit(key); }
const String& Input::Typed() noexcept { return GetState().typed; }
Vector3 Input::Acceleration() noexcept { return GetState().acceleration; }

void Input::ReportTouch(int32_t id, TouchPhase phase, Vector2 position) {
    GetState().newChanges.push_back({id, phase, position});
}

void Input::ReportHover(Vector2 position) {
    GetState().hasMouse = true;
    GetState().pointer = position;
}

void Input::ReportWheel(Vector2 turns) { GetState().newWheel = GetState().newWheel + turns; }

void Input::ReportKey(InputKey key) { GetState().newlyDown |= Bit(key); }
void Input::ReportText(const String& text) { GetState().newText += text.ViewOrEmpty(); }
void Input::ReportAcceleration(Vector3 acceleration) noexcept { GetState().acceleration = acceleration; }

void Input::Begin() {
    auto& state = GetState();
    state.wentDown = std::exchange(state.newlyDown, 0);
    state.wheel = std::exchange(state.newWheel, {});
    state.typed = std::exchange(state.newText, {});

    std::erase_if(state.touches, HasEnded);
    for (auto& touch : state.touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {};
    }
    // A finger can have only one phase in each frame, for example `Began` or `Ended`. If a short tap begins and ends
    // between two frames, its end must therefore wait for the next frame. Movements don't have to wait, because they
    // can be added up.
    std::vector<TouchChange> postponed;
    for (const auto& change : state.newChanges) {
        const auto touch = std::ranges::find(state.touches, change.id, &Touch::id);
        const bool isOnScreen = touch != state.touches.end();
        const bool hasPostponedChange = std::ranges::find(postponed, change.id, &TouchChange::id) != postponed.end();
        const bool hasPhase = isOnScreen && touch->phase != TouchPhase::Stationary;
        const bool areBothMoves = hasPhase && touch->phase == TouchPhase::Moved && change.phase == TouchPhase::Moved;
        // Postpone the change if the finger already has a phase in this frame. Also postpone it if an earlier change of
        // this finger was postponed. Otherwise the later change would overtake it.
        if (hasPostponedChange || (hasPhase && !areBothMoves)) {
            postponed.push_back(change);
            continue;
        }
        // Ignore changes that make no sense, for example a movement of a finger that isn't on the screen.
        if (!isOnScreen && change.phase == TouchPhase::Began) {
            state.touches.push_back({change.id, change.phase, change.position, {}});
        } else if (isOnScreen && change.phase != TouchPhase::Began) {
            touch->phase = change.phase;
            touch->delta = touch->delta + (change.position - touch->position);
            touch->position = change.position;
        }
    }
    state.newChanges = std::move(postponed);
    if (!state.touches.empty()) state.pointer = state.touches.front().position;
}

void Input::Clear() { GetState() = {}; }

}
