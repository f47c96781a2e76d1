#pragma once

#include "engine/widgets/ScrollView.h"
#include "view/binding/families/BooleanBinding.h"
#include "view/binding/families/ContextListBinding.h"

namespace vantrel {

class Graphic;

/// Calls a method of the context once its node was wholly on the screen for so long. It does so again only after the
/// node was shown anew, and has left the screen since the last time.
class UUICameraOnSightBinding : public CommandBinding {
    VANTREL_OBJECT(UUICameraOnSightBinding)
    float InViewTimeOut = 1;
    /// After it was seen and has left, so long before it counts again.
    float ResetSelfSeenTimeOut = 2;
    /// A number that begins all this anew, as that of a tab.
    BindingPath ResetPath;

protected:
    void RegisterPaths() override;
    void Bind() override;
    bool CallOnChangeOnUpdateContext() const override { return false; }
    void OnChange() override { Reset(); }
    void WhenEnabled() override;
    void EachFrame() override;

private:
    bool OnSight() const;
    void Reset();

    float _seenSince = -1;
    float _notBefore = 0;
    bool _isTold = false;  // since it last came on the screen
    bool _isQuiet = false;
};

/// Where a list grows to.
VANTREL_ENUM(Direction, int32_t, FromTopToBottom = 0, FromBottomToTop = 1, FromLeftToRight = 2, FromRightToLeft = 3)

class LazyLoadHelper {
public:
    /// Whether so little is left between what is seen and the end of something.
    static bool IsCloseToEdge(const ScrollView& view, const SceneNode& last, Direction direction, float minDistance);
};

/// A list whose views are made one after another, shortly before they come into sight.
class LazyContextListBinding : public Binding {
    VANTREL_OBJECT(LazyContextListBinding)
    vantrel::Direction Direction = vantrel::Direction::FromTopToBottom;
    Link<SceneNode> Template;
    /// Its own node if absent.
    Link<SceneNode> ContainerTarget;
    /// The nearest above if absent.
    Link<ScrollView> TargetCamera;
    /// Frames after each view.
    int32_t MinFramesDelta = 1;
    float MinDistance = 0;
    int32_t PreDelayFrames = 0;

protected:
    void Bind() override;
    void Unbind() override;
    void OnChange() override;
    void WhenStarted() override;
    void EachFrame() override;

private:
    Link<SceneNode> Container() const { return ContainerTarget ? ContainerTarget : Node(); }

    Ref<IContextCollection> _list;
    std::vector<Link<ItemDataContext>> _views;
    int32_t _wait = 0;
};

/// Makes the sections of a long screen one after another, shortly before they come into sight.
class LazyLoader : public BaseBinding {
    VANTREL_OBJECT(LazyLoader)
    /// Left out if its question is answered by no when its turn comes.
    class LazyLoadItem : public Object, public BooleanQuestion {
        VANTREL_OBJECT(LazyLoadItem)
        Link<SceneNode> ObjectToLoad;
        bool CheckByBinding = false;
        BindingPath Path;
        bool Invert = false;
    };
    List<Ref<LazyLoadItem>> ObjectsToLoad;
    Link<ScrollView> TargetCamera;
    Link<SceneNode> Container;
    vantrel::Direction Direction = vantrel::Direction::FromTopToBottom;
    int32_t PreDelayFrames = 0;
    int32_t MinFramesDelta = 1;
    float MinDistance = 0;

protected:
    void RegisterPaths() override;
    void WhenStarted() override;
    void EachFrame() override;

private:
    bool IsWanted(const LazyLoadItem& item);

    int32_t _next = 0;
    int32_t _wait = 0;
    Link<SceneNode> _last;
};

}
