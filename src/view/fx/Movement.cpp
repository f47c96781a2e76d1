#include "view/fx/Movement.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/TimeCore.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Text.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_TYPE(AppearEffect, Component, "Assets.Mobile.View.Common.AppearEffect",
    FIELD(Scale), FIELD(Offset), FIELD(Duration), FIELD(Step))
VANTREL_TYPE(PressShade, Component, "Assets.Mobile.View.Common.PressShade", FIELD(Part))
VANTREL_TYPE(CountEffect, Component, "Assets.Mobile.View.Common.CountEffect", FIELD(Duration), FIELD(LeastChange))

static int32_t lastFrame = INT32_MIN;

bool Movement::IsOn() {
    return !AppModel::IsActive() || AppModel::Settings().AnimationEnabled() != SettingState::Disabled;
}
bool Movement::IsAnimating() { return EngineFrame::Current().Number - 1 <= lastFrame; }
void Movement::ReportAnimation() { lastFrame = EngineFrame::Current().Number; }

bool AreButtonsAnimated() { return Movement::IsOn(); }

void AppearEffect::WhenEnabled() {
    const auto* rect = RectTransform::Of(Node().Get());
    _place = rect ? rect->AnchoredPosition() : Vector2();
    if (!Movement::IsOn()) return;
    Show(0);
    StartRoutine(Run());
}

void AppearEffect::WhenDisabled() { Show(1); }

/// Lets the node appear. Its siblings follow one after the other.
Routine AppearEffect::Run() {
    Movement::ReportAnimation();
    if (Step > 0) co_yield nullptr;  // wait until the layout has placed the node
    const float wait = Step * static_cast<float>(std::min(Node()->SiblingIndex(), 12));
    for (float time = -wait; time < Duration; time += TimeCore::UnscaledDeltaTime()) {
        Movement::ReportAnimation();
        Show(std::max(time, 0.0f) / Duration);
        co_yield nullptr;
    }
    Show(1);
}

void AppearEffect::Show(float progress) {
    const float left = (1 - progress) * (1 - progress), scale = 1 + (Scale - 1) * left;
    Node()->Transform()->SetLocalScale({scale, scale, scale});
    if (Offset == Vector2()) return;
    if (auto* rect = RectTransform::Of(Node().Get())) rect->SetAnchoredPosition(_place + Offset * left);
}

/// Makes all sprites darker while the node is pressed.
void PressShade::OnPointerDown(PointerEvent&) {
    Restore();
    for (const auto& sprite : Node()->GetAllBelow<SpriteRenderer>()) {
        auto& color = sprite->Color;
        _colors.emplace_back(sprite, color);
        color = Color(color.r * Part, color.g * Part, color.b * Part, color.a);
    }
}

void PressShade::Restore() {
    for (const auto& [sprite, color] : std::exchange(_colors, {}))
        if (sprite) sprite->Color = color;
}

static Routine Run(float from, float to, float seconds, std::function<void(float)> show) {
    for (float time = 0; time < seconds; time += TimeCore::UnscaledDeltaTime()) {
        show(from + (to - from) * time / seconds);
        co_yield nullptr;
    }
    show(to);
}

/// Changes a value smoothly. Calls `show` in each frame. If animations are turned off, calls it only once.
void Glide::GoTo(Component& owner, float from, float to, float seconds, std::function<void(float)> show) {
    if (_run) owner.StopRoutine(_run);
    _run = {};
    _finish = nullptr;
    if (seconds <= 0 || !Movement::IsOn() || !owner.IsActive()) return show(to);
    _finish = [show, to] { show(to); };
    _run = Run(from, to, seconds, std::move(show));
    owner.StartRoutine(_run);
}

void Glide::Finish() {
    if (const auto finish = std::exchange(_finish, nullptr)) finish();
}

namespace {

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
        const size_t end = std::min(text.find_first_not_of(Digits, position), text.size());
        for (; position < end; ++position) found.number = found.number * 10 + (text[position] - '0');
        const size_t next = std::min(text.find_first_of(Digits, end), text.size());
        if (next == text.size()) {
            found.after = text.substr(end);
            return found;
        }
        const size_t groupEnd = std::min(text.find_first_not_of(Digits, next), text.size());
        if (groupEnd - next != 3) return {};
        found.group = text.substr(end, next - end);
        position = next;
    }
}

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
    const auto oldNumber = FindNumber(text->GetText().ViewOrEmpty()), newNumber = FindNumber(value.ViewOrEmpty());
    const bool canCount = oldNumber && newNumber && oldNumber->before == newNumber->before &&
                          oldNumber->after == newNumber->after &&
                          std::abs(newNumber->number - oldNumber->number) >= LeastChange;
    const auto show = [text, value, start = canCount ? oldNumber->number : 0](float part) {
        if (!text) return;
        const auto next = FindNumber(value.ViewOrEmpty());
        if (part >= 1 || !next) return text->SetText(value);
        Movement::ReportAnimation();
        const auto number = start + static_cast<int64_t>(static_cast<double>(next->number - start) * part);
        text->SetText(Write(*next, number));
    };
    _glide.GoTo(*this, 0, 1, canCount ? Duration : 0, show);
}

}
