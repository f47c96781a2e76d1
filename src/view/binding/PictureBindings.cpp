#include "view/binding/PictureBindings.h"

#include "base/HashSet.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/graphics/Renderer.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "model/config/SceneObjectType.h"
#include "view/resources/NodeInstantiateExtension.h"

namespace vantrel {

static constinit Logger Log("SpriteLoaderBinding");

VANTREL_TYPE(SpriteLoaderBinding, TextBinding,
    FIELD(Image), FIELD(SpriteRenderer), FIELD(RiseLoadPriority), FIELD(DestroyStubAfterLoad), FIELD(Stub),
    FIELD(DefaultSpriteName))
VANTREL_TYPE(ImageLoader, PropertyBinding)
VANTREL_TYPE(BundleLoaderBinding, TextBinding, FIELD(Container), FIELD(Loader), FIELD(DisableObjectLoading))
VANTREL_TYPE(UUIContentIconBinding, PropertyBinding,
    FIELD(ContentType), FIELD(Template), FIELD(ContentTypeBySceneObject), FIELD(KeepOriginalSize))

void SpriteLoaderBinding::WhenCreated() {
    FindTargets(*Node());
    if (Image && !Image->Sprite()) ShowSprite(nullptr);
    if (Stub) Stub->SetActive(true);
}
void SpriteLoaderBinding::WhenEnabled() {
    TextBinding::WhenEnabled();
    _awaited.Resume();
}
/// Shows the sprite with this name. Loads it first if necessary. If there is no such sprite, shows the default sprite.
void SpriteLoaderBinding::ApplyNewValue(const String& name) {
    _awaited.Forget();  // stop loading the previous picture
    // `name` is the formatted value of the property. If the property is empty, the format `icon_{0}` gives the name
    // `icon_`. No sprite has this name, so use the default sprite.
    const auto spriteName =
        String::IsNullOrEmpty(name) || name == vantrel::Format(Format, "") ? DefaultSpriteName : name;
    if (String::IsNullOrEmpty(spriteName)) return;
    // `Ask` loads the first of these names that exists, so the default sprite comes last.
    auto names = NamesOf(spriteName);
    if (!String::IsNullOrEmpty(DefaultSpriteName)) names.Add(DefaultSpriteName);
    const bool isFound = _awaited.Ask(names, RiseLoadPriority, {this, &SpriteLoaderBinding::OnLoaded});
    // Hide the old picture until the new one is loaded, because a row in a list may have shown another item before.
    if (!isFound || _awaited.IsWaiting()) ShowSprite(nullptr);
    // Report each missing sprite only once.
    static auto& reportedNames = *new auto(HashSet<String>::New());
    if (!isFound && reportedNames.Add(spriteName))
        Log.ErrorFormat("SpriteLoaderBinding: Bundle for object {0} does not exist: {1}", spriteName, *this);
}
void SpriteLoaderBinding::OnLoaded(const Link<Sprite>& sprite) {
    ShowSprite(sprite);
    if (DestroyStubAfterLoad && Stub) Stub->Destroy();
}

void ImageLoader::WhenCreated() {
    _image = Node()->Get<Image>();
    if (!_image) return;
    _ownSprite = _image->Sprite();
    _ownColor = _image->Color();
    Show(nullptr);
}
void ImageLoader::Show(const Link<Sprite>& picture) {
    if (!_image) return;
    _image->SetSprite(picture ? picture : _ownSprite);
    _image->SetColor(picture ? Color::White() : _ownColor);
    // An image without a sprite is a plain rectangle. White is the default colour, so a white rectangle would only be
    // an empty place for the picture. Hide it. Show the rectangle if the template has chosen another colour.
    _image->SetEnabled(picture || _ownSprite || _ownColor != Color::White());
}
/// Downloads the picture whose address the property contains, and shows it.
void ImageLoader::OnChange() {
    const auto address = PropertiesHelper::GetText(Found());
    if (address != _shown) {
        _shown = nullptr;
        Show(nullptr);
        const auto showIfUnchanged = [self = Link<ImageLoader>(this), address](const Link<Sprite>& sprite) {
            // If the property has changed during the download, don't show this picture.
            if (!self || PropertiesHelper::GetText(self->Found()) != address) return;
            self->_shown = address;
            self->Show(sprite);
        };
        // An address can begin with "//", without a protocol.
        if (!String::IsNullOrEmpty(address))
            DownloadSprite(address.StartsWith("//") ? "https:" + address : address, showIfUnchanged);
    }
    PropertyBinding::OnChange();
}

/// Returns the name of the object that a text contains, or an empty text if there is none. All of these texts contain
/// the name "Tank": "Tank", "$image$Tank" and "See #$image$Tank$200# here". If the text contains a '#', everything
/// outside the first two '#' is ignored. If it contains dollar signs, the name begins after the second one, and ends
/// before the third one or at the end of the text.
String BundleLoaderBinding::NameIn(const String& text) {
    auto name = text.ViewOrEmpty();
    // Only the part between two '#' refers to the object.
    if (const auto position = name.find('#'); position != name.npos) {
        name.remove_prefix(position + 1);
        name = name.substr(0, name.find('#'));
    } else if (name.find('$') == name.npos) {
        return text;
    }
    // The name begins after the second dollar sign.
    for (int i = 0; i < 2; ++i) {
        const auto position = name.find('$');
        if (position == name.npos) return "";
        name.remove_prefix(position + 1);
    }
    return name.substr(0, name.find('$'));
}

/// Loads the object whose name the text contains. Until then, the container stays hidden.
void BundleLoaderBinding::ApplyNewValue(const String& text) {
    if (Container) Container->SetActive(false);
    _awaited.Forget();  // stop loading the previous object
    if (String::IsNullOrEmpty(text)) return;
    const auto name = NameIn(text);
    if (!String::IsNullOrEmpty(name)) {
        if (!DisableObjectLoading) _awaited.Ask(name, /*isUrgent=*/true, {this, &BundleLoaderBinding::OnLoadObject});
    } else if (!ContextUpdating()) {  // while the context changes, the text can be empty for a moment
        Log.ErrorFormat("Cannot load bundle for unknown object name! {0}", *this);
    }
}
void BundleLoaderBinding::OnLoadObject(const Link<SceneNode>& object) {
    if (!Container) return;
    for (const auto& child : Container->Children()) child->Destroy();
    NodeInstantiateExtension::AddChildWithInit(Container, *object);
    Container->SetActive(true);
    if (Loader) Loader->SetActive(false);
}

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
        const bool isFound = !String::IsNullOrEmpty(id) && !path.IsNull() &&
                             _awaited.Ask(path, /*isUrgent=*/false, {this, &UUIContentIconBinding::SetContentSprite});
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
