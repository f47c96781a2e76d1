#pragma once

#include "engine/graphics/Sprite.h"
#include "view/binding/TextBindings.h"
#include "view/resources/AwaitedContent.h"
#include "view/resources/ContentRecords.h"
#include "view/widgets/PictureTarget.h"

namespace vantrel {

class Image;
class SpriteRenderer;

/// Shows a sprite. The bound property contains its name.
class SpriteLoaderBinding : public TextBinding, public PictureTarget {
    VANTREL_OBJECT(SpriteLoaderBinding)
    bool RiseLoadPriority = false;
    bool DestroyStubAfterLoad = false;
    Link<SceneNode> Stub;
    /// The name of the sprite that is shown if the bound property is empty or if its sprite doesn't exist.
    String DefaultSpriteName;

protected:
    void ApplyNewValue(const String& name) override;
    /// Returns the names of the sprites that can be shown for `name`. The first one that exists is loaded.
    virtual List<String> NamesOf(const String& name) const { return {name}; }
    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override { _awaited.Pause(); }

private:
    void OnLoaded(const Link<Sprite>& sprite);
    AwaitedContent<Sprite> _awaited;
};

/// Shows a picture from the internet. The bound property contains its address. Until it is loaded, shows the picture of
/// the template.
class ImageLoader : public PropertyBinding {
    VANTREL_OBJECT(ImageLoader)
protected:
    void OnChange() override;
    void WhenCreated() override;

private:
    /// Shows the picture. If it is null, shows the picture of the template.
    void Show(const Link<Sprite>& picture);

    Link<Image> _image;
    Link<Sprite> _ownSprite;
    Color _ownColor;
    String _shown;  // the address of the shown picture
};

/// Shows an object from a bundle inside `Container`. The property at `Path` contains the object's name, or a text with
/// the name after its second dollar sign, such as "$image$Tank".
class BundleLoaderBinding : public TextBinding {
    VANTREL_OBJECT(BundleLoaderBinding)
    Link<SceneNode> Container;
    /// A node that is shown until the first object is loaded.
    Link<SceneNode> Loader;
    bool DisableObjectLoading = false;

    static String NameIn(const String& text);

protected:
    void ApplyNewValue(const String& text) override;

private:
    void OnLoadObject(const Link<SceneNode>& object);
    AwaitedContent<SceneNode> _awaited;
};

/// Shows the icon of a building type, a troop type, a skill or another type. The bound property contains the number or
/// the name of the type.
///
///     UUIContentIconBinding: {Path: TypeId, ContentType: Buildings}
class UUIContentIconBinding : public PropertyBinding {
    VANTREL_OBJECT(UUIContentIconBinding)
    vantrel::ContentType ContentType = vantrel::ContentType::Troops;
    /// The name of the icon. "{0}" is replaced by the id of the type. For example, "{0}Normal" becomes "122Normal".
    String Template = "{0}";
    /// If true and the bound property contains a `SceneObjectType`, the binding sets `ContentType` itself: to
    /// buildings, technologies or troops.
    bool ContentTypeBySceneObject = false;
    bool KeepOriginalSize = false;

protected:
    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override { _awaited.Pause(); }
    void OnChange() override;
    virtual void SetContentSprite(const Link<Sprite>& sprite);

private:
    Link<Image> _image;
    Link<SpriteRenderer> _renderer;
    AwaitedContent<Sprite> _awaited;
};

}
