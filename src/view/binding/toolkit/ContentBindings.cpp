#include "view/binding/toolkit/ContentBindings.h"

#include "base/Register.h"
#include "engine/graphics/Renderer.h"
#include "engine/layout/RectTransform.h"
#include "engine/widgets/Image.h"
#include "model/config/SceneObjectType.h"
#include "view/binding/families/TextBinding.h"

namespace vantrel {

VANTREL_TYPE(UUIContentIconBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIContentIconBinding",
    FIELD(ContentType), FIELD(Template), FIELD(ContentTypeBySceneObject), FIELD(KeepOriginalSize))

void UUIContentIconBinding::WhenCreated() {
    _image = Node()->Get<Image>();
    _renderer = Node()->Get<SpriteRenderer>();
}

void UUIContentIconBinding::WhenEnabled() {
    PropertyBinding::WhenEnabled();
    _awaited.Resume();
}

/// Shows the icon of a building type, a technology, a troop type or another type. The bound property contains the id of
/// the type, or the type itself as a `SceneObjectType`.
void UUIContentIconBinding::OnChange() {
    _awaited.Forget();  // stop loading the previous icon
    if (Found()) {
        const auto value = Found()->GetRawValue();
        auto id = value.ToString();
        const bool isObject = Found()->GetNestedType() == &ObjectType;
        if (const auto type = isObject ? value.ToObject().As<SceneObjectType>() : nullptr) {
            id = vantrel::ToString(type->Id);
            if (ContentTypeBySceneObject) {
                ContentType = vantrel::ContentType::Buildings;
                if (type->IsTechnology()) ContentType = vantrel::ContentType::Technologies;
                if (type->IsTroop()) ContentType = vantrel::ContentType::Troops;
            }
        }
        // `Template` has the same format as a `TextBinding`, so it can contain keys of translated texts.
        const auto name = Format(TextBinding::LocalizeFormat(Template), id);
        const auto path = ContentProvider::Instance()->GetPath(ContentType, name);
        // `Ask` returns false if there is no such icon. Otherwise it loads the icon and calls `SetContentSprite`.
        constexpr bool isUrgent = false;
        const bool isFound = !String::IsNullOrEmpty(id) && !path.IsNull() &&
                             _awaited.Ask(path, isUrgent, {this, &UUIContentIconBinding::SetContentSprite});
        // Don't show the old icon while the new one is being loaded.
        if (!isFound || _awaited.IsWaiting()) SetContentSprite(nullptr);
    }
    PropertyBinding::OnChange();
}

void UUIContentIconBinding::SetContentSprite(const Link<Sprite>& sprite) {
    if (_renderer) _renderer->Sprite = sprite;
    if (!_image) return;
    _image->SetSprite(sprite);
    _image->SetEnabled(static_cast<bool>(sprite));  // an image without a sprite would be a white rectangle
    if (KeepOriginalSize && sprite) _image->Rectangle().SetSizeDelta(sprite->Size());
}

}
