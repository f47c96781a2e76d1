#pragma once

#include "engine/input/PointerEvent.h"
#include "services/settings/LanguageHelper.h"
#include "view/binding/families/BooleanBinding.h"
#include "view/fx/HslControl.h"
#include "view/widgets/Images.h"
#include "view/widgets/UUIText.h"

namespace vantrel {

/// Sets a text in another way in some languages.
class LanguageTextConfigurator : public Component {
    VANTREL_OBJECT(LanguageTextConfigurator)
    class FontSettings : public Object {
        VANTREL_OBJECT(FontSettings)
        Language Id = Language::None;
        int32_t Size = 14;
        float LineSpacing = 1;
        bool Wraps = true;
        bool OverflowsDown = false;
    };
    Link<Text> TextComponent;
    List<Ref<FontSettings>> Settings = List<Ref<FontSettings>>::New();

protected:
    void WhenStarted() override;
};

/// Lets an image run through the images below its node: forwards and upside down while the answer is no, otherwise back.
class UUIInventoryItemProgressBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIInventoryItemProgressBinding)
    Link<UUIImage> DynamicSprite;
    /// Seconds on each.
    float Duration = 0.2f;

protected:
    void ApplyNewValue(bool newValue) override;
    void WhenCreated() override;

private:
    Routine SwitchSprite(bool backwards);
    std::vector<Link<UUIImage>> _images;
};

/// A line of a small chat: the name as wide as it is, and the message in the rest of the line.
class UUIMiniChatItemSizeSetter : public Component {
    VANTREL_OBJECT(UUIMiniChatItemSizeSetter)
    Link<Text> Name;
    Link<Text> Message;
    float Spacing = 12;

protected:
    void EachFrameLate() override;
};

/// Lets the player turn something by dragging over its node, and moves a strip below along.
class PreviewRotationController : public Implements<Component, ITakesDrag> {
    VANTREL_OBJECT(PreviewRotationController)
    /// The strip is seen in this part only. It repeats after each width of that.
    Link<RectTransform> ScrollArea;
    Link<RectTransform> Mask;
    /// What is turned; if absent, what a `ComponentHolder` above tells by the tag "PreviewCameraHolder".
    Link<Transform> RotationTarget;
    /// Degrees for a unit of the drag.
    float RotationRate = 0.5f;
    float MinAngle = 0;
    float MaxAngle = 360;

    void OnDrag(PointerEvent& event) override;

protected:
    void WhenCreated() override;

private:
    void MoveMask(float delta);
};

}
