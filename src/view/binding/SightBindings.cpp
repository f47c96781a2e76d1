#include "view/binding/SightBindings.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/cameras/Camera.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Canvas.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(UUICameraOnSightBinding, CommandBinding,
    FIELD(InViewTimeOut), FIELD(ResetSelfSeenTimeOut), FIELD(ResetPath))

void UUICameraOnSightBinding::RegisterPaths() {
    CommandBinding::RegisterPaths();
    RegisterNotEmptyPath(ResetPath);
}
void UUICameraOnSightBinding::Bind() {
    CommandBinding::Bind();
    if (!ResetPath.Empty()) Follow(ResetPath);
    Reset();  // a row may now show another item
}
void UUICameraOnSightBinding::Reset() {
    _wasMethodCalled = _isDisabled = false;
    _seenSince = -1;
    _ignoredUntil = 0;
}
void UUICameraOnSightBinding::WhenEnabled() {
    CommandBinding::WhenEnabled();
    // After the binding has called the method of the context, it does nothing until the node is activated again.
    _isDisabled = false;
    _seenSince = -1;
}

/// Returns true if all corners of the rectangle are on the screen.
bool UUICameraOnSightBinding::OnSight() const {
    const auto* rect = RectTransform::Of(Node().Get());
    const auto* canvas = Canvas::Of(Node().Get());
    if (!rect || !canvas) return false;
    const auto camera = canvas->WorldCamera();
    const Vector2 size{static_cast<float>(camera ? camera->PixelWidth() : Screen::Width()),
                       static_cast<float>(camera ? camera->PixelHeight() : Screen::Height())};
    return std::ranges::all_of(rect->WorldCorners(), [&](Vector3 corner) {
        const auto position = camera ? camera->WorldToScreen(corner) : corner;
        // The node can be as wide or as high as the screen. Then some corners are exactly on the right or the upper
        // edge, for example at x = 1920. They must count as visible, so the limit is one pixel larger than the screen.
        return position.x >= 0 && position.y >= 0 && position.x < size.x + 1 && position.y < size.y + 1;
    });
}

/// Calls a method of the context when the whole node was visible for `InViewTimeOut` seconds, for example to mark an
/// offer as read. Then does nothing until the node is activated again. If the node is still visible at that time, it
/// must first leave the screen before the method can be called again.
void UUICameraOnSightBinding::EachFrame() {
    if (_isDisabled) return;
    const float now = TimeCore::Time();
    if (!OnSight()) {
        _seenSince = -1;
        // The player has seen the node, and now it has left the screen. Ignore it for some time, so that quickly
        // scrolling away and back doesn't call the method again.
        if (_wasMethodCalled) _ignoredUntil = now + ResetSelfSeenTimeOut;
        _wasMethodCalled = false;
        return;
    }
    if (_wasMethodCalled || now < _ignoredUntil) return;
    if (_seenSince < 0) _seenSince = now;
    if (now - _seenSince <= InViewTimeOut) return;
    // `WhenEnabled` and `Reset` set `_isDisabled` to false again.
    _wasMethodCalled = _isDisabled = true;
    InvokeCommand();
}

}
