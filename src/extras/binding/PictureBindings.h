#pragma once

#include "extras/widgets/Images.h"
#include "view/binding/BooleanBinding.h"
#include "view/binding/PictureBindings.h"

namespace vantrel {

class Mesh;

/// Shows a texture. The bound property contains its name. "0" means no texture.
class UUITextureLoaderBinding : public TextBinding {
    VANTREL_OBJECT(UUITextureLoaderBinding)
    Link<RawImage> Texture;
    String DefaultTextureName;
    /// This texture is shown while the real one is being loaded, and stays visible if loading fails. It is used only if
    /// `LoadDefaultTextureIfError` is true.
    Link<vantrel::Texture> DefaultTexture;
    bool LoadDefaultTextureIfError = false;
    bool RiseLoadPriority = false;
    bool DestroyStubAfterLoad = false;
    Link<SceneNode> Stub;

protected:
    void ApplyNewValue(const String& name) override;
    bool ApplyFormatForEmptyStrings() const override { return false; }
    virtual String NameOf(const String& value) const { return value; }
    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override { _awaited.Pause(); }

private:
    void OnLoaded(const Link<vantrel::Texture>& texture);
    AwaitedContent<vantrel::Texture> _awaited;
};

/// Uses an icon as the mask of a `MaskableImage`, so that only the shape of the icon is visible.
class UUIContentMaskBinding : public UUIContentIconBinding {
    VANTREL_OBJECT(UUIContentMaskBinding)
protected:
    void SetContentSprite(const Link<Sprite>& sprite) override;
};
class UUIMultiMaskBinding : public MultiValueBinding<Link<Sprite>> {
    VANTREL_OBJECT(UUIMultiMaskBinding)
    bool KeepOriginalSize = false;

protected:
    void SetNewValue(const Link<Sprite>& sprite) override;
};
class UUIMultiMaskedSpriteBinding : public UUIMultiMaskBinding {
    VANTREL_OBJECT(UUIMultiMaskedSpriteBinding)
protected:
    void SetNewValue(const Link<Sprite>& sprite) override {
        if (sprite) UUIMultiMaskBinding::SetNewValue(sprite);
    }
};

class SlotMeshRendererBinding : public BooleanBinding {
    VANTREL_OBJECT(SlotMeshRendererBinding)
    Link<Mesh> PurchasedState;
    Link<Mesh> SellingState;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Mirrors an image while the binding's condition is true.
class UUISpriteFlipBinding : public BooleanBinding {
    VANTREL_OBJECT(UUISpriteFlipBinding)
    vantrel::FlipType FlipType = vantrel::FlipType::Horizontal;

protected:
    void ApplyNewValue(bool newValue) override;
};
class UUISpriteRendererFlipBinding : public BooleanBinding {
    VANTREL_OBJECT(UUISpriteRendererFlipBinding)
    vantrel::FlipType FlipType = vantrel::FlipType::None;

protected:
    void ApplyNewValue(bool newValue) override;
};

class UUIMultiMaterialBinding : public MultiValueBinding<Link<Material>> {
    VANTREL_OBJECT(UUIMultiMaterialBinding)
protected:
    void SetNewValue(const Link<Material>& material) override;
};

}
