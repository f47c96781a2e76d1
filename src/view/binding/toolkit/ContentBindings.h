#pragma once

#include "engine/graphics/Sprite.h"
#include "view/binding/common/ChoiceBindings.h"
#include "view/resources/AwaitedContent.h"
#include "view/resources/ContentRecords.h"

namespace vantrel {

class Image;
class SpriteRenderer;

/// Shows the icon of what a number or name stands for: a type of building, troops, a skill.
///
///     UUIContentIconBinding: {Path: TypeId, ContentType: Buildings}
class UUIContentIconBinding : public PropertyBinding {
    VANTREL_OBJECT(UUIContentIconBinding)
    vantrel::ContentType ContentType = vantrel::ContentType::Troops;
    /// The icon's name: "{0}" is the number. It may have keys as the format of a `TextBinding`.
    String Template = "{0}";
    /// The property holds the type itself, which also tells whether it is a building, a technology or troops.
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
