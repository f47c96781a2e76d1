#include "view/binding/toolkit/ContentBindings.h"

#include "base/Register.h"
#include "engine/graphics/Renderer.h"
#include "engine/layout/RectTransform.h"
#include "engine/widgets/Image.h"

namespace vantrel {

VANTREL_TYPE(UUIContentIconBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIContentIconBinding",
    FIELD(ContentType), FIELD(Template), FIELD(KeepOriginalSize))

void UUIContentIconBinding::WhenCreated() {
    _image = Node()->Get<Image>();
    _renderer = Node()->Get<SpriteRenderer>();
}

void UUIContentIconBinding::OnChange() {
    if (Found()) {
        const auto name = Format(Template, Found()->GetRawValue().ToString());
        SetContentSprite(ContentProvider::Instance()->GetSpriteByName(ContentType, name));
    }
    PropertyBinding::OnChange();
}

void UUIContentIconBinding::SetContentSprite(const Link<Sprite>& sprite) {
    if (_renderer) _renderer->Sprite = sprite;
    if (!_image) return;
    _image->SetSprite(sprite);
    _image->SetEnabled(static_cast<bool>(sprite));  // rather nothing than a white field
    if (KeepOriginalSize && sprite) _image->Rectangle().SetSizeDelta(sprite->Size());
}

}
