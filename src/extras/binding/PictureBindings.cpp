#include "extras/binding/PictureBindings.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/graphics/Renderer.h"

namespace vantrel {

static constinit Logger Log("SpriteLoaderBinding");

VANTREL_TYPE(UUITextureLoaderBinding, TextBinding,
    FIELD(Texture), FIELD(DefaultTextureName), FIELD(DefaultTexture), FIELD(LoadDefaultTextureIfError),
    FIELD(RiseLoadPriority), FIELD(DestroyStubAfterLoad), FIELD(Stub))
VANTREL_TYPE(UUIContentMaskBinding, UUIContentIconBinding)
VANTREL_TYPE(UUIMultiMaskBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(KeepOriginalSize))
VANTREL_TYPE(UUIMultiMaskedSpriteBinding, UUIMultiMaskBinding)
VANTREL_TYPE(SlotMeshRendererBinding, BooleanBinding, FIELD(PurchasedState), FIELD(SellingState))
VANTREL_TYPE(UUISpriteFlipBinding, BooleanBinding, FIELD(FlipType))
VANTREL_TYPE(UUISpriteRendererFlipBinding, BooleanBinding, FIELD(FlipType))
VANTREL_TYPE(UUIMultiMaterialBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex))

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

void UUISpriteFlipBinding::ApplyNewValue(bool newValue) { Node()->Get<UUIImage>()->Flip(FlipType, newValue); }
void UUISpriteRendererFlipBinding::ApplyNewValue(bool newValue) {
    const auto sprite = Node()->Get<SpriteRenderer>();
    const auto axes = static_cast<int32_t>(FlipType);
    sprite->FlipX = newValue && axes & 1;
    sprite->FlipY = newValue && axes & 2;
}

void UUIMultiMaterialBinding::SetNewValue(const Link<Material>& material) {
    Node()->Get<Graphic>()->SetMaterial(material);
}

}
