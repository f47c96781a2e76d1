#pragma once

#include "engine/layout/LayoutElement.h"
#include "engine/layout/LayoutGroup.h"
#include "engine/nodes/SceneNode.h"
#include "extras/layout/RectTools.h"

namespace vantrel {

class IItemPostInitProvider;

/// The base class of components that prepare the items of a list, for example set their size. Put the component on the
/// node of the list. `InitItem` is called for each item of the list, also for those that are created later.
class ItemPostInitHandler : public Component {
    VANTREL_OBJECT(ItemPostInitHandler)
protected:
    virtual void InitItem(const Link<SceneNode>& item) = 0;
    virtual Link<IItemPostInitProvider> GetProvider() const;
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    Link<IItemPostInitProvider> _provider;
};

/// Makes its rectangle as large as its text, but not larger than a limit. The limit is the size of `Target`. If
/// `Target` is null, `MaxHorizontal` and `MaxVertical` are the limit.
class TextSizeFitter : public Implements<Component, ILayoutController> {
    VANTREL_OBJECT(TextSizeFitter)
    float MaxHorizontal = 0;
    float MaxVertical = 0;
    Link<RectTransform> Target;

    void Place(int32_t axis) override;

protected:
    void WhenEnabled() override;
    void WhenRectangleChanged() override;
};

/// Makes an image grow and shrink with its parent. If the parent is as large as `PixelRect`, the image has the size of
/// its sprite. If the parent is twice as large, so is the image.
class UUIImageBoundaryScaler : public Implements<Component, ILayoutController> {
    VANTREL_OBJECT(UUIImageBoundaryScaler)
    VANTREL_NESTED_ENUM(FitModes, int32_t, None = 0, WidthControlsHeight = 1, HeightControlsWidth = 2, FitInParent = 3,
        EnvelopeParent = 4)
    FitModes FitMode = FitModes::FitInParent;
    Vector2 PixelRect{1, 1};

    void Place(int32_t) override { UpdateSize(); }

protected:
    void WhenEnabled() override { UpdateSize(); }

private:
    void UpdateSize();
    float Scale(Vector2 parent) const;
};

VANTREL_ENUM(ParameterType, int32_t, MinWidth = 0, MinHeight = 1, PreferredWidth = 2, PreferredHeight = 3)

/// Makes all items of a list at least as wide or as high as `SizeProvider`. `Parameter` chooses between the width and
/// the height.
class UUILayoutElementSizeSetter : public ItemPostInitHandler {
    VANTREL_OBJECT(UUILayoutElementSizeSetter)
    Link<RectTransform> SizeProvider;
    ParameterType Parameter = ParameterType::MinWidth;

    static void Raise(const SceneNode& item, ParameterType parameter, Vector2 size);

protected:
    void InitItem(const Link<SceneNode>& item) override { Raise(*item, Parameter, SizeProvider->Size()); }
};

/// Makes its own node at least as wide or as high as `SizeProvider`. `Parameter` chooses between the width and the
/// height. The size is first rounded down to a multiple of `ValueToRoundTo`, or up if `RoundToBigger` is true.
class UUILayoutElementSizeSetterWithRoundingToValue : public Component {
    VANTREL_OBJECT(UUILayoutElementSizeSetterWithRoundingToValue)
    Link<RectTransform> SizeProvider;
    ParameterType Parameter = ParameterType::MinWidth;
    int32_t ValueToRoundTo = 1;
    bool RoundToBigger = false;

protected:
    void WhenStarted() override;
};

/// Gives all items of a row the same width.
class UUILayoutElementJustifier : public HorizontalLayoutGroup {
    VANTREL_OBJECT(UUILayoutElementJustifier)
public:
    void Place(int32_t axis) override;
};

/// The moment when a `PerformingComponent` does its work: never, when it is created, each time it is enabled, at its
/// start, or when `Rebuild` is called.
VANTREL_ENUM(PerformType, int32_t, None = 0, OnAwake = 1, WhenEnabled = 2, OnStart = 3, ByDemand = 4)

class PerformingComponent : public Component {
    VANTREL_OBJECT(PerformingComponent)
    PerformType PerformOn = PerformType::None;
    void Rebuild() { PerformIf(PerformType::ByDemand); }

protected:
    virtual void Perform() = 0;
    void WhenCreated() override { PerformIf(PerformType::OnAwake); }
    void WhenEnabled() override { PerformIf(PerformType::WhenEnabled); }
    void WhenStarted() override { PerformIf(PerformType::OnStart); }

private:
    void PerformIf(PerformType moment) {
        if (PerformOn == moment) Perform();
    }
};

class UUILayoutRebuilder : public PerformingComponent {
    VANTREL_OBJECT(UUILayoutRebuilder)
    Link<RectTransform> LayoutRoot;

protected:
    void Perform() override;
};

/// Gives `RecipientRect` the size of `SourceRect`.
class UUISizeSetter : public PerformingComponent {
    VANTREL_OBJECT(UUISizeSetter)
    Link<RectTransform> SourceRect;
    Link<RectTransform> RecipientRect;
    bool CopyPivot = false;
    bool CopySourcePosition = true;

protected:
    void Perform() override;
};

/// Gives a rectangle the size of the nearest node above that has the tag `Tag`.
class UUITagSizeSetter : public UUISizeSetter {
    VANTREL_OBJECT(UUITagSizeSetter)
    String Tag;

protected:
    void WhenCreated() override;
};

/// Gives `Target` the width of the rectangle `Notifier`. The height of `Target` is the height of `Notifier` plus the
/// heights of all `Borders`.
class RectTransformSizeResetListener : public Component {
    VANTREL_OBJECT(RectTransformSizeResetListener)
    Link<RectOnChangeNotifier> Notifier;
    List<Link<RectOnChangeNotifier>> Borders;
    /// If null, the component changes the rectangle of its own node.
    Link<RectTransform> Target;

protected:
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    void OnChange();
};

VANTREL_ENUM(FitType, int32_t, Width = 0, Height = 1, WidthAndHeight = 2)

/// Activates the nodes in `Targets` while the rectangle `ObservableRect` fits into `RectToFit`.
class ActivityToggleBySizeFit : public Component {
    VANTREL_OBJECT(ActivityToggleBySizeFit)
    List<Link<SceneNode>> Targets;
    Link<RectTransform> ObservableRect;
    Link<RectTransform> RectToFit;
    FitType Fit = FitType::Width;
    /// If true, the sizes are also compared when `ObservableRect` changes. Otherwise they are compared only when the
    /// component's own rectangle changes.
    bool ObserveTargetRectChanges = false;
    bool Invert = false;

protected:
    void WhenCreated() override;
    void WhenRectangleChanged() override { Check(); }

private:
    void Check();
};

/// Shows its node without any scale, even if its parents are scaled.
class ClearParentScale : public Component {
    VANTREL_OBJECT(ClearParentScale)
protected:
    void WhenStarted() override;
};

}
