#include "view/binding/toolkit/PictureBindings.h"

#include "base/HashSet.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/graphics/Renderer.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

static constinit Logger Log("SpriteLoaderBinding");

#define VANTREL_CHOICE FIELD(Values), FIELD(OutOfRangeCaseIndex)
VANTREL_TYPE(SpriteLoaderBinding, TextBinding, "Assets.Core.Views.EngineUI.Bindings.SpriteLoaderBinding",
    FIELD(Image), FIELD(SpriteRenderer), FIELD(RiseLoadPriority), FIELD(DestroyStubAfterLoad), FIELD(Stub),
    FIELD(DefaultSpriteName))
VANTREL_TYPE(UUITextureLoaderBinding, TextBinding, "Assets.Core.Views.EngineUI.Bindings.UUITextureLoaderBinding",
    FIELD(Texture), FIELD(DefaultTextureName), FIELD(DefaultTexture), FIELD(LoadDefaultTextureIfError),
    FIELD(RiseLoadPriority), FIELD(DestroyStubAfterLoad), FIELD(Stub))
VANTREL_TYPE(ImageLoader, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.ImageLoader")
VANTREL_TYPE(UUIContentMaskBinding, UUIContentIconBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIContentMaskBinding")
VANTREL_TYPE(UUIMultiMaskBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiMaskBinding",
    VANTREL_CHOICE, FIELD(KeepOriginalSize))
VANTREL_TYPE(UUIMultiMaskedSpriteBinding, UUIMultiMaskBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiMaskedSpriteBinding")
VANTREL_TYPE(SlotMeshRendererBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.SlotMeshRendererBinding",
    FIELD(PurchasedState), FIELD(SellingState))
VANTREL_TYPE(UUISpriteFlipBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUISpriteFlipBinding",
    FIELD(FliType))
VANTREL_TYPE(UUISpriteRendererFlipBinding, BooleanBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUISpriteRendererFlipBinding", FIELD(FlipType))
VANTREL_TYPE(UUIMultiMaterialBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiMaterialBinding",
    VANTREL_CHOICE)
VANTREL_TYPE(UUIMultiAngleBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiAngleBinding",
    VANTREL_CHOICE, FIELD(Target))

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

void UUITextureLoaderBinding::WhenCreated() {
    if (!Texture) Texture = Node()->Get<RawImage>();
}
void UUITextureLoaderBinding::WhenEnabled() {
    TextBinding::WhenEnabled();
    _awaited.Resume();
}
/// Shows the texture with this name, or `DefaultTextureName` if there is no name. `Stub` is a node of the template that
/// is visible until the texture is loaded, for example a loading indicator.
void UUITextureLoaderBinding::ApplyNewValue(const String& name) {
    _awaited.Forget();  // stop loading the previous picture
    // If the property is "0", there is no texture. Check the property itself, because `name` is its formatted text.
    const bool hasTexture = PropertiesHelper::GetText(Found()) != "0";
    auto textureName = NameOf(hasTexture ? name : String(""));
    if (String::IsNullOrEmpty(textureName)) textureName = DefaultTextureName;
    if (String::IsNullOrEmpty(textureName)) return;
    // Show the default texture while the real one is being loaded. If loading fails, the default texture stays visible.
    if (LoadDefaultTextureIfError && Texture) Texture->SetTexture(DefaultTexture);
    if (Stub) Stub->SetActive(true);
    if (!_awaited.Ask(textureName, RiseLoadPriority, {this, &UUITextureLoaderBinding::OnLoaded}))
        Log.ErrorFormat("ModuleLoader: Bundle for object {0} does not exist: {1}", textureName, *this);
}
void UUITextureLoaderBinding::OnLoaded(const Link<vantrel::Texture>& texture) {
    if (Texture) Texture->SetTexture(texture);
    if (!Stub) return;
    Stub->SetActive(false);
    if (DestroyStubAfterLoad) Stub->Destroy();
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

void UUIContentMaskBinding::SetContentSprite(const Link<Sprite>& sprite) {
    if (const auto image = Node()->Get<MaskableImage>()) image->SetMask(sprite);
}
void UUIMultiMaskBinding::SetNewValue(const Link<Sprite>& sprite) {
    const auto image = Node()->Get<MaskableImage>();
    if (!image) return;
    image->SetMask(sprite);
    if (KeepOriginalSize) image->SetNativeSize();
}

void SlotMeshRendererBinding::ApplyNewValue(bool newValue) {
    Node()->Get<MeshFilter>()->Mesh = newValue ? PurchasedState : SellingState;
}

void UUISpriteFlipBinding::ApplyNewValue(bool newValue) { Node()->Get<UUIImage>()->Flip(FliType, newValue); }
void UUISpriteRendererFlipBinding::ApplyNewValue(bool newValue) {
    const auto sprite = Node()->Get<SpriteRenderer>();
    const auto axes = static_cast<int32_t>(FlipType);
    sprite->FlipX = newValue && axes & 1;
    sprite->FlipY = newValue && axes & 2;
}

void UUIMultiMaterialBinding::SetNewValue(const Link<Material>& material) {
    Node()->Get<Graphic>()->SetMaterial(material);
}
void UUIMultiAngleBinding::SetNewValue(const Vector3& angles) {
    (Target ? Target : Node()->Transform())->SetLocalAngles(angles);
}

}
