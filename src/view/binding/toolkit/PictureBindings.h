#pragma once

#include "view/binding/families/BooleanBinding.h"
#include "view/binding/families/TextBinding.h"
#include "view/binding/toolkit/ContentBindings.h"
#include "view/widgets/Images.h"
#include "view/widgets/PictureLoaders.h"

namespace vantrel {

class Mesh;

/// Shows the sprite that a property names.
class SpriteLoaderBinding : public TextBinding, public PictureTarget {
    VANTREL_OBJECT(SpriteLoaderBinding)
    bool RiseLoadPriority = false;
    bool DestroyStubAfterLoad = false;
    Link<SceneNode> Stub;
    /// In place of an empty name, and of what nobody has.
    String DefaultSpriteName;

protected:
    void ApplyNewValue(const String& name) override;
    /// What may be shown for it, the best first.
    virtual List<String> NamesOf(const String& name) const { return {name}; }
    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override { _awaited.Pause(); }

private:
    void OnLoaded(const Link<Sprite>& sprite);
    AwaitedContent<Sprite> _awaited;
};

/// Shows the texture that a property names; "0" is none.
class UUITextureLoaderBinding : public TextBinding {
    VANTREL_OBJECT(UUITextureLoaderBinding)
    Link<RawImage> Texture;
    String DefaultTextureName;
    /// Until the other one is there, or when there is none.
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

/// Shows the picture at a web address, and until it is there what the template has.
class ImageLoader : public PropertyBinding {
    VANTREL_OBJECT(ImageLoader)
protected:
    void OnChange() override;
    void WhenCreated() override;

private:
    /// Absent for what the template has.
    void Show(const Link<Sprite>& picture);

    Link<Image> _image;
    Link<Sprite> _ownSprite;
    Color _ownColor;
    String _shown;  // its address
};

/// Shows the icon's form only: see `MaskableImage`.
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

/// Mirrors an image.
class UUISpriteFlipBinding : public BooleanBinding {
    VANTREL_OBJECT(UUISpriteFlipBinding)
    vantrel::FliType FliType = vantrel::FliType::Horizontal;

protected:
    void ApplyNewValue(bool newValue) override;
};
class UUISpriteRendererFlipBinding : public BooleanBinding {
    VANTREL_OBJECT(UUISpriteRendererFlipBinding)
    FliType FlipType = vantrel::FliType::None;

protected:
    void ApplyNewValue(bool newValue) override;
};

class UUIMultiMaterialBinding : public MultiValueBinding<Link<Material>> {
    VANTREL_OBJECT(UUIMultiMaterialBinding)
protected:
    void SetNewValue(const Link<Material>& material) override;
};
class UUIMultiAngleBinding : public MultiValueBinding<Vector3> {
    VANTREL_OBJECT(UUIMultiAngleBinding)
    /// That of its own node if absent.
    Link<Transform> Target;

protected:
    void SetNewValue(const Vector3& angles) override;
};

}
