#include "view/fx/Movement.h"

#include <algorithm>
#include <utility>

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/TimeCore.h"
#include "engine/drawing/Drawing.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Text.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_TYPE(AppearEffect, Component,
    FIELD(Scale), FIELD(Peak), FIELD(Turn), FIELD(Offset), FIELD(Duration), FIELD(Step))
VANTREL_TYPE(JumpEffect, Component, FIELD(Nodes), FIELD(From), FIELD(Peak), FIELD(Duration))
VANTREL_TYPE(PressShade, Component)
VANTREL_TYPE(CountEffect, Component, FIELD(Duration), FIELD(LeastChange), FIELD(Peak), FIELD(Highlight))

/// The number of the last frame in which an animation was running. `Movement::IsAnimating` compares it with the current
/// frame.
static int32_t lastFrame = INT32_MIN;

bool Movement::IsOn() {
    // There are no settings until the player has signed in, so animations are shown until then.
    return !AppModel::IsActive() || AppModel::Settings().AnimationEnabled() != SettingState::Disabled;
}
bool Movement::IsAnimating() {
    const auto drawing = Drawing::Current();
    return EngineFrame::Current().Number - 1 <= lastFrame || (drawing && drawing->IsFading());
}
void Movement::ReportAnimation() { lastFrame = EngineFrame::Current().Number; }
void Movement::FadeScreen() {
    if (const auto drawing = IsOn() ? Drawing::Current() : nullptr) drawing->Fade(/*seconds=*/0.12f);
}

VANTREL_HOOK(AreButtonsAnimated, &Movement::IsOn)

void AppearEffect::WhenEnabled() {
    const auto* rect = RectTransform::Of(Node().Get());
    _finalPosition = rect ? rect->AnchoredPosition() : Vector2();
    if (!Movement::IsOn()) return;
    Show(0);
    StartRoutine(Run());
}

void AppearEffect::WhenDisabled() { Show(1); }

/// Plays the effect with which the node appears. If `Step` is set, the node is an item of a list, and the items appear
/// one after the other.
Routine AppearEffect::Run() {
    Movement::ReportAnimation();  // must be called in each frame of an animation
    if (Step > 0) co_yield nullptr;  // an item of a list: wait until the layout has placed it
    // Each item waits one step longer than the item before it. From the 13th item on, all wait equally long, so that
    // the end of a long list doesn't appear late. `time` is negative while the node waits.
    const float wait = Step * static_cast<float>(std::min(Node()->SiblingIndex(), 12));
    for (float time = -wait; time < Duration; time += TimeCore::UnscaledDeltaTime()) {
        Movement::ReportAnimation();
        Show(std::max(time, 0.0f) / Duration);
        co_yield nullptr;
    }
    Show(1);
}

/// Sets the size, the angle and the position that the node has at one moment of the effect. `progress` is 0 at the
/// start of the effect and 1 at the end.
void AppearEffect::Show(float progress) {
    // The square makes the movement slower towards its end.
    const float remainingPart = (1 - progress) * (1 - progress);
    const float scale = Peak > 1 ? JumpEffect::SizeAt(progress, Scale, Peak) : 1 + (Scale - 1) * remainingPart;
    Node()->Transform()->SetLocalScale({scale, scale, scale});
    if (Turn != 0) Node()->Transform()->SetLocalAngles({0, 0, -Turn * remainingPart});
    if (Offset == Vector2()) return;
    if (auto* rect = RectTransform::Of(Node().Get()))
        rect->SetAnchoredPosition(_finalPosition + Offset * remainingPart);
}

/// Returns the size of a node during the effect. `part` is 0 at the start of the effect and 1 at the end. The size
/// changes from `from` to `peak`, and then to the normal size 1.
float JumpEffect::SizeAt(float part, float from, float peak) {
    constexpr float PeakAt = 0.55f;
    if (part >= 1) return 1;
    const auto ease = [](float x) { return x * x * (3 - 2 * x); };
    return part < PeakAt ? from + (peak - from) * ease(std::max(part, 0.0f) / PeakAt)
                         : peak + (1 - peak) * ease((part - PeakAt) / (1 - PeakAt));
}

void JumpEffect::WhenEnabled() {
    if (Movement::IsOn()) StartRoutine(Run());
}

/// Changes the size of the nodes for a moment, so that the player notices them. Then they have their normal size again.
Routine JumpEffect::Run() {
    for (float time = 0; time < Duration; time += TimeCore::UnscaledDeltaTime()) {
        Movement::ReportAnimation();
        Show(SizeAt(time / Duration, From, Peak));
        co_yield nullptr;
    }
    Show(1);
}

void JumpEffect::Show(float size) {
    for (const auto& node : Nodes)
        if (node) node->Transform()->SetLocalScale({size, size, 1});
}

/// Gives all sprites of the node a golden tone. Grey would look as if the object weren't available. `Restore` gives the
/// sprites their original colours back when the player lifts the finger.
void PressShade::OnPointerDown(PointerEvent&) {
    constexpr float Green = 0.9f, Blue = 0.65f;  // the parts of these colours that remain
    // A second finger can press the node too. It must not change the colours twice.
    Restore();
    for (const auto& sprite : Node()->GetAllBelow<SpriteRenderer>()) {
        auto& color = sprite->Color;
        _colors.emplace_back(sprite, color);
        color = Color(color.r, color.g * Green, color.b * Blue, color.a);
    }
}

void PressShade::Restore() {
    for (const auto& [sprite, color] : std::exchange(_colors, {}))
        if (sprite) sprite->Color = color;
}

/// Calls `show` in each frame with a value that changes from `from` to `to`.
static Routine Run(float from, float to, float seconds, std::function<void(float)> show) {
    for (float time = 0; time < seconds; time += TimeCore::UnscaledDeltaTime()) {
        show(from + (to - from) * time / seconds);
        co_yield nullptr;
    }
    show(to);
}

/// Changes a value smoothly. Calls `show` in each frame. If animations are turned off, calls it only once.
void Glide::GoTo(Component& owner, float from, float to, float seconds, std::function<void(float)> show) {
    // Stop the previous movement.
    if (_run) owner.StopRoutine(_run);
    _run = {};
    _finish = nullptr;
    if (seconds <= 0 || !Movement::IsOn() || !owner.IsActive()) return show(to);
    // If the owner is deactivated during the movement, `Finish` shows the last value.
    _finish = [show, to] { show(to); };
    _run = Run(from, to, seconds, std::move(show));
    owner.StartRoutine(_run);
}

void Glide::Finish() {
    if (const auto finish = std::exchange(_finish, nullptr)) finish();
}

namespace {

/// A text that is split into its number and the text before and after the number.
struct Counted {
    std::string_view before, after;
    std::string_view group;  // the separator between groups of three digits
    int64_t number = 0;
};

/// Finds a whole number in a text. Its digits can be grouped, for example "12,004 gold".
std::optional<Counted> FindNumber(std::string_view text) {
    static constexpr std::string_view Digits = "0123456789";
    Counted found;
    size_t position = std::min(text.find_first_of(Digits), text.size());
    if (position == text.size()) return {};
    found.before = text.substr(0, position);
    for (;;) {
        // Read the digits of one group. Without separators, this is the whole number.
        const size_t end = std::min(text.find_first_not_of(Digits, position), text.size());
        for (; position < end; ++position) found.number = found.number * 10 + (text[position] - '0');
        const size_t next = std::min(text.find_first_of(Digits, end), text.size());
        const bool isLastGroup = next == text.size();
        if (isLastGroup) {
            found.after = text.substr(end);
            return found;
        }
        const size_t groupEnd = std::min(text.find_first_not_of(Digits, next), text.size());
        // If the next digits aren't a group of three, they are a second number. `CountEffect` can't count two numbers.
        if (groupEnd - next != 3) return {};
        found.group = text.substr(end, next - end);
        position = next;
    }
}

/// Returns the text of `like` with another number, for example "11,950 gold" for "12,004 gold".
String Write(const Counted& like, int64_t number) {
    auto digits = std::to_string(number);
    if (!like.group.empty())
        for (int i = static_cast<int>(digits.size()) - 3; i > 0; i -= 3)
            digits.insert(static_cast<size_t>(i), like.group);
    return String(like.before) + String(digits) + String(like.after);
}

}

/// Shows a text. If only its number differs from that of the old text, counts up or down to it.
void CountEffect::Show(const Link<Text>& text, const String& value) {
    _text = text;
    _from = text->GetText();
    _to = value;
    _changedAt = TimeCore::UnscaledTime();
    Run();
}

void CountEffect::Delay(float seconds) {
    constexpr float MomentSeconds = 0.15f;
    const float now = TimeCore::UnscaledTime();
    _startsAt = now + seconds;
    // If the number hasn't changed yet, do nothing more. The next call of `Show` then starts to count after the delay.
    const bool hasJustChanged = _text && _changedAt >= 0 && now - _changedAt <= MomentSeconds;
    if (!hasJustChanged) return;
    // `Show` was called first, so the number is already counting. Show the old number again, and count after the delay.
    _text->SetText(_from);
    Run();
}

/// Starts to count from the number in `_from` to the number in `_to`. Shows `_to` immediately if the texts differ in
/// more than their number, or if the change is too small.
void CountEffect::Run() {
    const auto from = FindNumber(_from.ViewOrEmpty()), to = FindNumber(_to.ViewOrEmpty());
    const float delay = std::max(_startsAt - TimeCore::UnscaledTime(), 0.0f);
    // Count only if nothing but the number has changed. A change below `LeastChange` is too small to count, so it is
    // shown at once. With a delay, count it anyway, because the old number must stay visible until the delay is over.
    const bool isCounting = from && to && from->before == to->before && from->after == to->after &&
                        (delay > 0 || std::abs(to->number - from->number) >= LeastChange);
    const bool isGain = isCounting && to->number > from->number;
    const auto show = [this, isGain, text = _text, value = _to, start = isCounting ? from->number : 0](float part) {
        if (!text) return;
        Emphasize(isGain ? part : 1);
        const auto next = FindNumber(value.ViewOrEmpty());
        if (part >= 1 || !next) return text->SetText(value);
        Movement::ReportAnimation();
        const double way = static_cast<double>(next->number - start) * std::max(part, 0.0f);  // counted so far
        text->SetText(Write(*next, start + static_cast<int64_t>(way)));
    };
    // `part` is 0 when the counting starts and 1 when it ends. With a delay, it begins below 0, and `show` writes the
    // old number until it has reached 0.
    _glide.GoTo(*this, -delay / Duration, 1, isCounting ? delay + Duration : 0, show);
}

/// Makes the text larger and gives it the colour `Highlight` while it counts up. `part` is 0 when the counting starts
/// and 1 when it ends.
void CountEffect::Emphasize(float part) {
    constexpr float GrowingPart = 0.15f;
    const float size = 1 + (Peak - 1) * std::clamp(std::min(part, 1 - part) / GrowingPart, 0.0f, 1.0f);
    _text->Node()->Transform()->SetLocalScale({size, size, 1});
    if (Highlight.a == 0) return;
    const bool isCounting = part > 0 && part < 1;
    if (isCounting && !_usualColor) {
        _usualColor = _text->Color();
        _text->SetColor(Highlight);
    } else if (!isCounting && _usualColor) {
        _text->SetColor(*std::exchange(_usualColor, std::nullopt));
    }
}

}
