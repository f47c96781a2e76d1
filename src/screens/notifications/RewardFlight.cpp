#include "screens/notifications/RewardFlight.h"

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

VANTREL_TYPE(RewardFlight, Component, nullptr,
    FIELD(Picture), FIELD(Flying), FIELD(Places), FIELD(Count), FIELD(Duration), FIELD(Gap))

Link<SceneNode> RewardFlight::FindPlace() const {
    const auto places = SceneNode::Find(Places.View());
    if (!places || !Picture->ShownSprite()) return nullptr;
    for (const auto& image : places->GetAllBelow<Image>())
        if (image->ShownSprite() == Picture->ShownSprite()) return image->Node();
    return nullptr;
}

Routine RewardFlight::Run() {
    co_yield nullptr;  // wait until the picture is set
    const auto place = Movement::IsOn() ? FindPlace() : nullptr;
    if (!place) co_return;
    auto& canvas = Canvas::Of(Node().Get())->Root();
    const auto* camera = canvas.WorldCamera().Get();
    const auto* placesCamera = Canvas::Of(place.Get())->Root().WorldCamera().Get();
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
    for (float time = 0; time < Duration + Gap * static_cast<float>(Count); time += TimeCore::UnscaledDeltaTime()) {
        Movement::ReportAnimation();
        for (size_t i = 0; i < _pieces.size(); ++i) {
            const float part = std::clamp((time - Gap * static_cast<float>(i)) / Duration, 0.0f, 1.0f);
            _pieces[i]->SetActive(part > 0 && part < 1);
            RectTransform::Of(_pieces[i].Get())->SetAnchoredPosition(from + (to - from) * (part * part));
        }
        co_yield nullptr;
    }
    Land();
}

void RewardFlight::Land() {
    for (const auto& piece : std::exchange(_pieces, {}))
        if (piece) piece->Destroy();
}

}
