#include "view/binding/toolkit/TweenBindings.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

VANTREL_TYPE(UUITweenColorBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UUITweenColorBinding",
    FIELD(Tween))
VANTREL_TYPE(UUITweenSizeBinding, UUITweenColorBinding, "Assets.Core.Views.EngineUI.Bindings.UUITweenSizeBinding")
VANTREL_TYPE(UUITweenPositionSimpleBinding, UUITweenColorBinding,
    "Assets.Core.Views.EngineUI.Bindings.UUITweenPositionSimpleBinding")
VANTREL_TYPE(UUIPlayTweenWithDirectionBinding, UUITweenColorBinding,
    "Assets.Mobile.Views.Base.Bindings.UUIPlayTweenWithDirectionBinding")
VANTREL_TYPE(UUITweenPositionBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UUITweenPositionBinding",
    FIELD(Duration), FIELD(StartAlpha), FIELD(TargetAlpha), FIELD(StartPosition), FIELD(TargetPosition),
    FIELD(LookAtObject))

void UUITweenColorBinding::ApplyNewValue(bool newValue) {
    const auto tween = Tween ? Tween : Node()->Get<Tweener>();
    if (!tween) return;
    newValue ? tween->Play() : tween->PlayReverse();
}

Vector3 UUITweenPositionBinding::Start() const {
    return {StartPosition.x, LookAtObject ? LookAtObject->Transform()->LocalPosition().y : StartPosition.y, 0};
}
Link<AlfaTweener> UUITweenPositionBinding::Fading() const {
    const auto own = Node()->Get<AlfaTweener>();
    return own ? own : Node()->Add<UUITweenAlfa>();
}
void UUITweenPositionBinding::WhenCreated() {
    Node()->Transform()->SetLocalPosition(Start());
    Fading()->Play(StartAlpha, StartAlpha, 0);
}
/// Starts the movement when the condition becomes true.
void UUITweenPositionBinding::ApplyNewValue(bool newValue) {
    if (!newValue) return;
    const auto moving = Node()->GetOrAdd<TweenPosition>();
    const auto fading = Fading();
    // Usually, the node is a message that rises and disappears. If the player has turned animations off, a tween jumps
    // to its end, so the message would disappear immediately. With `HidesMessage`, it only disappears after `Duration`,
    // so that the player can read it.
    moving->HidesMessage = fading->HidesMessage = true;
    moving->Play(Duration, Start(), TargetPosition, /*useWorldPosition=*/false);
    fading->Play(StartAlpha, TargetAlpha, Duration);
}
void UUITweenPositionBinding::WhenDisabled() {
    BooleanBinding::WhenDisabled();
    for (const auto& tween : Node()->GetAll<Tweener>()) {
        tween->Stop();
        tween->TweenImmediately(1);
    }
}

}
