#pragma once

#include "engine/math/Color.h"
#include "engine/nodes/SceneNode.h"
#include "extras/resources/BaseLoader.h"
#include "view/resources/AwaitedContent.h"
#include "view/widgets/PictureTarget.h"

namespace vantrel {

class Image;
class RawImage;
class Sprite;
class SpriteRenderer;
class Texture;

/// The moment when the picture is loaded: when `Load` is called, at the start, or each time the component is enabled.
/// `OnStart` and `AlsoOnStart` mean the same.
VANTREL_ENUM(PictureLoadMoment, int32_t, ByDemand = 0, OnStart = 1, WhenEnabled = 2, AlsoOnStart = 4)

/// Loads the picture with the name `PictureName` and shows it. The node `Stub` is a placeholder. With
/// `DestroyStubAfterLoad`, it disappears when the picture is loaded.
template <class T>
class NamedPictureLoader : public Component {
public:
    bool RiseLoadPriority = false;
    bool DestroyStubAfterLoad = false;
    Link<SceneNode> Stub;
    PictureLoadMoment LoadOn = PictureLoadMoment::WhenEnabled;

    void Load();

protected:
    virtual const String& PictureName() const = 0;
    virtual void Show(const Link<T>& picture) = 0;

    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenStarted() override;
    void WhenDisabled() override { _awaited.Pause(); }

private:
    AwaitedContent<T> _awaited;
};

class SpriteLoader : public NamedPictureLoader<Sprite>, public PictureTarget {
    VANTREL_OBJECT(SpriteLoader)
    String SpriteName;

protected:
    const String& PictureName() const override { return SpriteName; }
    void Show(const Link<Sprite>& sprite) override;
};

class UUITextureLoader : public NamedPictureLoader<Texture> {
    VANTREL_OBJECT(UUITextureLoader)
    String TextureName;
    Link<vantrel::RawImage> RawImage;
    Color ColorAfterLoad = Color::White();
    bool EnableAfterLoad = false;

protected:
    const String& PictureName() const override { return TextureName; }
    void Show(const Link<Texture>& texture) override;
};

/// Shows a picture. `BundleObjectName` is the name of a sprite in a bundle, or a web address if `Source` is
/// `UniformResourceLocator`. The old picture disappears while the new one is being loaded.
class UUIImageLoader : public BaseLoader {
    VANTREL_OBJECT(UUIImageLoader)
    VANTREL_NESTED_ENUM(LoadSource, int32_t, RemoteBundle = 0, UniformResourceLocator = 1)
    LoadSource Source = LoadSource::RemoteBundle;
    Link<Image> ImageTarget;
    Link<SpriteRenderer> SpriteTarget;
    bool SetNativeSize = false;
    bool UseSpritePivots = false;

    using BaseLoader::Load;
    void Load() override;
    void Unload(bool) override { _sprite = nullptr; }
    bool IsLoaded() const override { return _sprite && _loadedName == BundleObjectName; }

protected:
    bool CanGetBundleForObject(const String& name) const override;
    void GetOrWaitObject(const String& name) override;
    void UnsubscribeLoadingObject(const String& name) override;
    void WhenCreated() override;

private:
    void OnLoaded(const Link<Sprite>& sprite);
    void Show(const Link<Sprite>& sprite) const;

    Link<Sprite> _sprite;
    String _loadedName;
};

}
