#include "extras/widgets/PictureLoaders.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/graphics/Renderer.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"

namespace vantrel {

static constinit Logger Log("PictureLoaders");

VANTREL_TYPE(SpriteLoader, Component,
    FIELD(SpriteName), FIELD(Image), FIELD(SpriteRenderer), FIELD(RiseLoadPriority), FIELD(DestroyStubAfterLoad),
    FIELD(Stub), FIELD(LoadOn), METHOD(Load))
VANTREL_TYPE(UUITextureLoader, Component,
    FIELD(TextureName), FIELD(RawImage), FIELD(RiseLoadPriority), FIELD(DestroyStubAfterLoad), FIELD(Stub),
    FIELD(LoadOn), FIELD(ColorAfterLoad), FIELD(EnableAfterLoad), METHOD(Load))
VANTREL_TYPE(UUIImageLoader, BaseLoader,
    FIELD(Source), FIELD(ImageTarget), FIELD(SpriteTarget), FIELD(SetNativeSize), FIELD(UseSpritePivots))

/// Loads the picture and shows it as soon as it is loaded. The picture is in a bundle, which may have to be downloaded
/// first, or in the program's own resources. With `DestroyStubAfterLoad`, the placeholder `Stub` then disappears.
template <class T>
void NamedPictureLoader<T>::Load() {
    const auto& name = PictureName();
    const auto onLoaded = [this](const Link<T>& picture) {
        Show(picture);
        if (DestroyStubAfterLoad && Stub) Stub->Destroy();
    };
    // `Ask` returns false if neither a bundle nor the program contains the picture.
    if (String::IsNullOrEmpty(name) || !_awaited.Ask(name, RiseLoadPriority, onLoaded))
        Log.ErrorFormat("Bundle for object {0} does not exist: {1}", name, *this);
}
template <class T>
void NamedPictureLoader<T>::WhenCreated() {
    if (Stub) Stub->SetActive(true);
}
template <class T>
void NamedPictureLoader<T>::WhenEnabled() {
    if (LoadOn == PictureLoadMoment::WhenEnabled)
        Load();
    else
        _awaited.Resume();
}
template <class T>
void NamedPictureLoader<T>::WhenStarted() {
    if (LoadOn == PictureLoadMoment::OnStart || LoadOn == PictureLoadMoment::AlsoOnStart) Load();
}
template class NamedPictureLoader<Sprite>;
template class NamedPictureLoader<Texture>;

void SpriteLoader::Show(const Link<Sprite>& sprite) {
    FindTargets(*Node());
    ShowSprite(sprite);
}

/// Shows the loaded texture. A template can hide the image until then, in two ways. If the image is transparent,
/// `ColorAfterLoad` makes it visible. If it is inactive, `EnableAfterLoad` activates it.
void UUITextureLoader::Show(const Link<Texture>& texture) {
    if (!RawImage) RawImage = Node()->Get<vantrel::RawImage>();
    if (!RawImage) return;
    RawImage->SetTexture(texture);
    RawImage->SetColor(ColorAfterLoad);
    if (!EnableAfterLoad) return;
    RawImage->Node()->SetActive(true);
    RawImage->SetEnabled(true);
}

void UUIImageLoader::WhenCreated() {
    if (!ImageTarget) ImageTarget = Node()->Get<Image>();
    if (!SpriteTarget) SpriteTarget = Node()->Get<SpriteRenderer>();
}
void UUIImageLoader::Show(const Link<Sprite>& sprite) const {
    if (ImageTarget) {
        ImageTarget->SetSprite(sprite);
        ImageTarget->SetEnabled(static_cast<bool>(sprite));
    }
    if (SpriteTarget) SpriteTarget->Sprite = sprite;
}
/// Loads the picture from a bundle or from a web address. Until it is loaded, a placeholder is visible (`Stub`).
void UUIImageLoader::Load() {
    if (IsLoaded()) return;
    EnableStub();
    _sprite = nullptr;
    Show(nullptr);
    if (Source == LoadSource::RemoteBundle) return TryLoadBundle();
    // When the download ends, the loader may already be destroyed, or `BundleObjectName` may be another address. Then
    // ignore the downloaded picture.
    DownloadSprite(BundleObjectName, [loader = Link(this), name = BundleObjectName](const Link<Sprite>& sprite) {
        if (loader && loader->BundleObjectName == name) loader->OnLoaded(sprite);
    });
}
bool UUIImageLoader::CanGetBundleForObject(const String& name) const {
    return BundleManager::Current()->CanGetBundleFor<Sprite>(name);
}
void UUIImageLoader::GetOrWaitObject(const String& name) {
    BundleManager::Current()->GetOrWait<Sprite>(name, RiseLoadPriority, {this, &UUIImageLoader::OnLoaded});
}
void UUIImageLoader::UnsubscribeLoadingObject(const String& name) {
    BundleManager::Current()->UnsubscribeLoading<Sprite>(name, {this, &UUIImageLoader::OnLoaded});
}

/// Shows the loaded picture.
void UUIImageLoader::OnLoaded(const Link<Sprite>& sprite) {
    BundleArrived();
    _sprite = sprite;
    _loadedName = BundleObjectName;
    Show(sprite);
    if (SetNativeSize && ImageTarget) ImageTarget->SetNativeSize();
    // The pivot is the point of a rectangle that lies at the position of the node, for example its centre. Use the
    // pivot of the sprite for the node too. `SetPivot` can change the position of the node, so restore it.
    if (auto* rect = UseSpritePivots ? RectTransform::Of(Node().Get()) : nullptr) {
        const auto place = rect->LocalPosition();
        rect->SetPivot(sprite->Pivot);
        rect->SetLocalPosition(place);
    }
    DisableStub();
    Loaded.Dispatch();
}

}
