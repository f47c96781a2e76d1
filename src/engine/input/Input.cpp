#include "engine/input/Input.h"

#include <algorithm>
#include <string>

#include "base/Exception.h"
#include "engine/FrameStep.h"

namespace vantrel {

VANTREL_FRAME_STEP(PointerEvents, &Input::Begin, -10)
VANTREL_FRAME_STEP(Reset, &Input::Clear)

namespace {

struct Told {
    int32_t id;
    TouchPhase phase;
    Vector2 position;
};

struct State {
    std::vector<Touch> touches;
    std::vector<Told> told;
    Vector2 pointer;
    Vector2 wheel, toldWheel;
    uint32_t downKeys = 0, wentDown = 0, toldDown = 0;  // one bit for each key
    String typed = "";
    std::string toldText;
    Vector3 acceleration;
    bool hasMouse = false;
};
State& Root() {
    static auto& state = *new State();
    return state;
}

constexpr uint32_t Bit(InputKey key) noexcept { return 1u << static_cast<int32_t>(key); }
constexpr bool HasEnded(const Touch& touch) noexcept {
    return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled;
}

}

int32_t Input::TouchCount() noexcept { return static_cast<int32_t>(Root().touches.size()); }
const std::vector<Touch>& Input::Touches() noexcept { return Root().touches; }
const Touch& Input::TouchAt(int32_t index) {
    if (index < 0 || index >= TouchCount()) ThrowIndexOutOfRange();
    return Root().touches[static_cast<size_t>(index)];
}
bool Input::HasMouse() noexcept { return Root().hasMouse; }
Vector2 Input::Pointer() noexcept { return Root().pointer; }
Vector2 Input::Wheel() noexcept { return Root().wheel; }
bool Input::WentDown(InputKey key) noexcept { return Root().wentDown & Bit(key); }
bool Input::IsDown(InputKey key) noexcept { return Root().downKeys & Bit(key); }
const String& Input::Typed() noexcept { return Root().typed; }
Vector3 Input::Acceleration() noexcept { return Root().acceleration; }

void Input::TellTouch(int32_t id, TouchPhase phase, Vector2 position) { Root().told.push_back({id, phase, position}); }

void Input::TellHover(Vector2 position) {
    Root().hasMouse = true;
    Root().pointer = position;
}

void Input::TellWheel(Vector2 turns) { Root().toldWheel = Root().toldWheel + turns; }

void Input::TellKey(InputKey key, bool isDown) {
    auto& state = Root();
    if (isDown) {
        state.toldDown |= Bit(key);
        state.downKeys |= Bit(key);
    } else {
        state.downKeys &= ~Bit(key);
    }
}

void Input::TellText(const String& text) { Root().toldText += text.ViewOrEmpty(); }
void Input::TellAcceleration(Vector3 acceleration) noexcept { Root().acceleration = acceleration; }

void Input::Begin() {
    auto& state = Root();
    state.wentDown = std::exchange(state.toldDown, 0);
    state.wheel = std::exchange(state.toldWheel, {});
    state.typed = std::exchange(state.toldText, {});

    std::erase_if(state.touches, HasEnded);
    for (auto& touch : state.touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {};
    }
    std::vector<Told> later;
    for (const auto& told : state.told) {
        const auto touch = std::ranges::find(state.touches, told.id, &Touch::id);
        const bool isThere = touch != state.touches.end();
        const bool waits = std::ranges::find(later, told.id, &Told::id) != later.end();
        if (waits || (isThere && touch->phase != TouchPhase::Stationary &&
                      !(touch->phase == TouchPhase::Moved && told.phase == TouchPhase::Moved))) {
            later.push_back(told);
            continue;
        }
        if (!isThere && told.phase == TouchPhase::Began) {
            state.touches.push_back({told.id, told.phase, told.position, {}});
        } else if (isThere && told.phase != TouchPhase::Began) {
            touch->phase = told.phase;
            touch->delta = touch->delta + (told.position - touch->position);
            touch->position = told.position;
        }
    }
    state.told = std::move(later);
    if (!state.touches.empty()) state.pointer = state.touches.front().position;
}

void Input::Clear() { Root() = {}; }

}
