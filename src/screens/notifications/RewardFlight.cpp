#include "screens/notifications/RewardFlight.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/cameras/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "view/fx/Movement.h"

namespace vantrel {

VANTREL_TYPE(RewardFlight, Component,
    FIELD(Picture), FIELD(Flying), FIELD(TargetRoot), FIELD(Count), FIELD(Duration), FIELD(Gap), FIELD(FliesAtOnce))
VANTREL_TYPE(RewardFlightBinding, BooleanBinding)

void RewardFlight::WhenStarted() {
    if (FliesAtOnce) Fly();
}

void RewardFlight::Fly() {
    StopRoutines();
    Land();
    StartRoutine(Run());
}

void RewardFlightBinding::ApplyNewValue(bool newValue) {
    if (!newValue || ContextUpdating()) return;
    if (const auto flight = Node()->Get<RewardFlight>()) flight->Fly();
}

/// When a piece reaches the total in the header, the picture there grows for a moment. This is the duration in seconds.
static constexpr float JumpTime = 0.2f;

/// The pieces first fly apart, and then come together at the total. This is how far they fly apart.
static constexpr float Spread = 170;
/// The angle between the directions of two neighbouring pieces, in radians. It spreads any number of pieces evenly.
static constexpr float GoldenAngle = 2.4f;

Link<SceneNode> RewardFlight::FindPlace() const {
    const auto root = SceneNode::Find(TargetRoot.View());
    if (!root || !Picture->ShownSprite()) return nullptr;
    for (const auto& image : root->GetAllBelow<Image>())
        if (image->ShownSprite() == Picture->ShownSprite()) return image->Node();
    return nullptr;
}

/// Lets pictures of the resource fly from the tapped point to the player's total in the header.
Routine RewardFlight::Run() {
    co_yield nullptr;  // wait until the picture is set
    const auto place = Movement::IsOn() ? FindPlace() : nullptr;
    if (!place) co_return;
    auto& ownCanvas = Canvas::Of(Node().Get())->Root();
    auto& placesCanvas = Canvas::Of(place.Get())->Root();
    // The pieces usually fly on the canvas that contains the reward. But a reward in the base belongs to the 3D scene,
    // and the header would cover its pieces. So these pieces fly on the canvas of the header.
    auto& canvas = ownCanvas.Mode() == CanvasMode::World ? placesCanvas : ownCanvas;
    const auto* camera = canvas.WorldCamera().Get();
    const auto* placesCamera = placesCanvas.WorldCamera().Get();
    if (!camera || !placesCamera) co_return;

    const auto toCanvas = RectTransform::Of(canvas.Node().Get())->ToLocal();
    const auto find = [&](Vector3 onScreen) { return Vector2::Of(toCanvas.Point(camera->ScreenToWorld(onScreen))); };
    const auto from = find(Input::Pointer());
    const auto to = find(placesCamera->WorldToScreen(place->Transform()->Position()));

    for (int32_t i = 0; i < Count; ++i) {
        const auto piece = Flying->Clone(canvas.Node());
        piece->SetLayerOfAll(canvas.Node()->Layer());
        piece->Get<Image>()->SetSprite(Picture->ShownSprite());
        _pieces.push_back(piece);
    }
    _place = place;
    if (const auto number = place->Parent()->GetBelow<CountEffect>()) number->Delay(Duration);
    const float end = Duration + Gap * static_cast<float>(Count - 1) + JumpTime;
    for (float time = 0; time < end; time += TimeCore::UnscaledDeltaTime()) {
        Movement::ReportAnimation();
        float size = 1;
        for (size_t i = 0; i < _pieces.size(); ++i) {
            const float sinceStart = time - Gap * static_cast<float>(i);
            const float part = std::clamp(sinceStart / Duration, 0.0f, 1.0f);
            _pieces[i]->SetActive(part > 0 && part < 1);
            const float turn = GoldenAngle * static_cast<float>(i);
            const float away = Spread * std::sin(std::numbers::pi_v<float> * std::sqrt(part));
            const Vector2 aside(std::cos(turn) * away, std::sin(turn) * away);
            RectTransform::Of(_pieces[i].Get())->SetAnchoredPosition(from + (to - from) * (part * part) + aside);
            size = std::max(size, JumpEffect::SizeAt((sinceStart - Duration) / JumpTime, 1, 1.25f));
        }
        place->Transform()->SetLocalScale({size, size, 1});
        co_yield nullptr;
    }
    Land();
}

void RewardFlight::Land() {
    if (const auto place = std::exchange(_place, nullptr)) place->Transform()->SetLocalScale({1, 1, 1});
    for (const auto& piece : std::exchange(_pieces, {}))
        if (piece) piece->Destroy();
}

}
