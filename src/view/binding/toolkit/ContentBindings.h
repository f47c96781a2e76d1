#pragma once

#include "engine/graphics/Sprite.h"
#include "view/binding/common/ChoiceBindings.h"
#include "view/resources/AwaitedContent.h"
#include "view/resources/ContentRecords.h"

namespace vantrel {

class Image;
class SpriteRenderer;

/// Shows the icon of a building type, a troop type, a skill or another type. The bound property contains the number or
/// the name of the type.
///
///     UUIContentIconBinding: {Path: TypeId, ContentType: Buildings}
class UUIContentIconBinding : public PropertyBinding {
    VANTREL_OBJECT(UUIContentIconBinding)
    vantrel::ContentType ContentType = vantrel::ContentType::Troops;
    /// The name of the icon. "{0}" is replaced by the type. It can contain keys like the format of a `TextBinding`.
    String Template = "{0}";
    /// Use this if the property is a `SceneObjectType`. `ContentType` is then chosen automatically.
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
