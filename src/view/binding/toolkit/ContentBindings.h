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
