#include "engine/graphics/Canvas.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "engine/FrameStep.h"
#include "engine/device/Screen.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/nodes/NodeTree.h"
#include "engine/widgets/Selectable.h"

namespace vantrel {

VANTREL_TYPE(Canvas, Component,
    FIELD(_mode, "Mode"),
    FIELD(_worldCamera, "WorldCamera"),
    FIELD(_planeDistance, "PlaneDistance"),
    FIELD(_scaleFactor, "ScaleFactor"),
    FIELD(_referencePixelsPerUnit, "ReferencePixelsPerUnit"),
    FIELD(OverrideSorting),
    FIELD(SortingOrder),
    FIELD(ExtraChannels))
VANTREL_TYPE(CanvasScaler, Component,
    FIELD(ReferenceResolution),
    FIELD(Match),
    FIELD(Fits),
    FIELD(ScaleWithScreen),
    FIELD(WorldPixelsPerUnit))
VANTREL_TYPE(CanvasGroup, Component,
    FIELD(Alpha),
    FIELD(_isInteractable, "IsInteractable"),
    FIELD(BlocksRaycasts),
    FIELD(IgnoreParentGroups))
VANTREL_TYPE(RectMask, Component)

// In each frame, FitAll() places canvases in front of their cameras. So it runs at the point `Layout`, when all cameras
// have been moved. The order -10 lets it run before the layout is computed, which needs the sizes of the canvases.
VANTREL_FRAME_STEP(Layout, &Canvas::FitAll, -10)

namespace {

std::vector<Canvas*>& ActiveCanvases() {
    static auto& active = *new std::vector<Canvas*>();
    return active;
}

/// Returns the position of a node in its scene. It consists of the child indices from the top to the node.
std::vector<int32_t> PathOf(const SceneNode& node) {
    std::vector<int32_t> place;
    for (const auto* each = &node; each; each = each->Parent().Get()) place.push_back(each->SiblingIndex());
    std::ranges::reverse(place);
    return place;
}

/// Returns the combined settings of a group and of all groups around it. `above` contains the combined settings of the
/// groups around it.
CanvasGroup::Sum Below(CanvasGroup::Sum above, const CanvasGroup& group) {
    if (group.IgnoreParentGroups) above = {};
    above.alpha *= group.Alpha;
    above.interactable &= group.IsInteractable();
    above.blocksRaycasts &= group.BlocksRaycasts;
    return above;
}

}

/// Everything below a root canvas. It must be computed again only when the tree of nodes changes.
struct Canvas::Parts {
    /// `above` is the index of the group around this one.
    struct Group {
        const CanvasGroup* group;
        size_t above;
    };
    struct Inner {
        const Canvas* canvas;
        size_t above;
    };
    struct Part {
        Graphic* graphic;
        RectMask* mask;
        size_t group, canvas;
    };

    explicit Parts(const Canvas& root) { Walk(*root.Node(), 0, 0, nullptr); }

    /// Adds the node and everything below it. `group`, `canvas` and `mask` are the nearest ones above the node.
    void Walk(const SceneNode& node, size_t group, size_t canvas, RectMask* mask) {
        if (!node.IsActive()) return;
        if (const auto own = node.Get<Canvas>()) {
            // A disabled canvas hides everything below it.
            if (!own->IsEnabled()) return;
            canvases.push_back({own.Get(), canvas});
            canvas = canvases.size() - 1;
        }
        node.EachActive<CanvasGroup>([&](const CanvasGroup& own) {
            groups.push_back({&own, group});
            group = groups.size() - 1;
        });
        node.EachActive<Graphic>([&](Graphic& graphic) { all.push_back({&graphic, mask, group, canvas}); });
        // Change the mask after the graphics were added, because a mask doesn't affect graphics on its own node.
        node.EachActive<RectMask>([&mask](RectMask& own) { mask = &own; });
        for (int32_t i = 0; i < node.ChildCount(); ++i) Walk(*node.Child(i), group, canvas, mask);
    }

    const uint32_t version = NodeTree::Version();
    std::vector<Part> all;
    std::vector<Group> groups{{}};  // the first one represents the groups above the canvas
    std::vector<Inner> canvases;    // the root canvas comes first
};

VANTREL_FRAME_STEP(Reset, [] { ActiveCanvases().clear(); })

RectMask* RectMask::OuterMask() const {
    const auto above = Node()->Parent() ? Node()->Parent()->GetInParents<RectMask>() : nullptr;
    return above && !above->IsActive() ? above->OuterMask() : above.Get();
}

/// Returns the combined settings of all groups on the node and above it.
CanvasGroup::Sum CanvasGroup::Of(const SceneNode* node) {
    if (!node) return {};
    auto sum = Of(node->Parent().Get());
    node->EachActive<CanvasGroup>([&sum](const CanvasGroup& group) { sum = Below(sum, group); });
    return sum;
}

void CanvasGroup::SetInteractable(bool interactable) {
    if (interactable == _isInteractable) return;
    _isInteractable = interactable;
    for (const auto& widget : Node()->GetAllBelow<Selectable>()) widget->Refresh();
}

void Canvas::WhenEnabled() {
    ActiveCanvases().push_back(this);
    Fit();
}
void Canvas::WhenDisabled() { std::erase(ActiveCanvases(), this); }

Canvas* Canvas::Of(const SceneNode* node) noexcept {
    for (; node; node = node->Parent().Get())
        if (const auto canvas = node->Get<Canvas>()) return canvas.Get();
    return nullptr;
}

Canvas* Canvas::OuterCanvas() const noexcept {
    // If no nodes have changed since the last call, the outer canvas is still the same.
    const auto lastVersion = std::exchange(_aboveVersion, NodeTree::Version());
    if (lastVersion != NodeTree::Version()) {
        const auto* node = Node().Get();
        _above = node ? Of(node->Parent().Get()) : nullptr;
    }
    return _above;
}

Canvas& Canvas::Root() noexcept {
    auto* root = this;
    while (auto* above = root->OuterCanvas()) root = above;
    return *root;
}

Link<Camera> Canvas::WorldCamera() const { return Root()._worldCamera; }
float Canvas::ScaleFactor() const noexcept { return Root()._scaleFactor; }
float Canvas::ReferencePixelsPerUnit() const noexcept { return Root()._referencePixelsPerUnit; }

void Canvas::SetMode(CanvasMode mode) {
    _mode = mode;
    Fit();
}

void Canvas::SetWorldCamera(const Link<Camera>& camera) {
    _worldCamera = camera;
    Fit();
}

void Canvas::SetScaleFactor(float factor) {
    if (factor == _scaleFactor || !(factor > 0)) return;
    _scaleFactor = factor;
    // Texts must be drawn again, because they now have another size in pixels.
    for (const auto& graphic : Node()->GetAllBelow<Graphic>()) graphic->SetAllDirty();
    Fit();
}

Rect Canvas::PixelRect() const {
    const auto camera = WorldCamera();
    if (Root()._mode != CanvasMode::ScreenOverlay && camera) return camera->PixelRect();
    return {0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
}

void Canvas::Fit() {
    if (_mode == CanvasMode::World || !IsRoot()) return;
    auto* rect = RectTransform::Of(Node().Get());
    if (!rect) rect = Node()->Add<RectTransform>().Get();
    const auto pixels = PixelRect();
    const auto size = pixels.Size() * (1 / _scaleFactor);
    rect->SetAnchorMin({});
    rect->SetAnchorMax({});
    rect->SetPivot({0.5f, 0.5f});
    rect->SetSizeDelta(size);
    const auto* camera = _mode == CanvasMode::ScreenCamera ? _worldCamera.Get() : nullptr;
    // Without a camera, one unit of the world is one pixel of the screen.
    if (!camera) {
        rect->SetPosition(pixels.Center());
        rect->SetLocalScale({_scaleFactor, _scaleFactor, _scaleFactor});
        return;
    }
    // Make the canvas exactly as high as the area that the camera sees at this distance.
    const auto top = camera->ViewportToWorld({0.5f, 1, _planeDistance});
    const auto bottom = camera->ViewportToWorld({0.5f, 0, _planeDistance});
    const float scale = size.y > 0 ? (top - bottom).Length() / size.y : 1;
    rect->SetPosition((top + bottom) * 0.5f);
    rect->SetRotation(camera->Node()->Transform()->Rotation());
    rect->SetLocalScale({scale, scale, scale});
}

void Canvas::FitAll() {
    for (const auto& canvas : std::vector(ActiveCanvases())) {
        canvas->Node()->EachActive<CanvasScaler>([](const CanvasScaler& scaler) { scaler.Apply(); });
        canvas->Fit();
    }
}

void Canvas::CollectGraphics(std::vector<VisibleGraphic>& to) const {
    if (!_parts || _parts->version != NodeTree::Version()) _parts = std::make_shared<Parts>(*this);
    const auto& [version, graphics, groups, canvases] = *_parts;
    // Combine the settings of each group with those of the groups around it. The first entry stands for all groups
    // above this canvas. Outer groups come before inner ones, so the settings of the next outer group (`above`) are
    // already known.
    std::vector<CanvasGroup::Sum> groupSettings{CanvasGroup::Of(Node()->Parent().Get())};
    for (size_t i = 1; i < groups.size(); ++i)
        groupSettings.push_back(Below(groupSettings[groups[i].above], *groups[i].group));

    // Usually, an inner canvas is drawn together with the canvas around it. But if its `OverrideSorting` is true, it is
    // a section of its own, like the root canvas. Sections are drawn one after the other, sorted by `SortingOrder`.
    std::vector<size_t> sectionOfCanvas(canvases.size()), sections;
    for (size_t i = 0; i < canvases.size(); ++i) {
        const bool hasOwnOrder = i == 0 || canvases[i].canvas->OverrideSorting;
        sectionOfCanvas[i] = hasOwnOrder ? i : sectionOfCanvas[canvases[i].above];
        if (hasOwnOrder) sections.push_back(i);
    }
    std::ranges::stable_sort(sections, {}, [&](size_t i) { return canvases[i].canvas->SortingOrder; });
    to.clear();
    for (const size_t section : sections)
        for (const auto& [graphic, mask, group, canvas] : graphics)
            if (sectionOfCanvas[canvas] == section)
                to.push_back({.graphic = graphic,
                              .alpha = groupSettings[group].alpha,
                              .isHit = groupSettings[group].blocksRaycasts && graphic->IsRaycastTarget(),
                              .mask = mask});
}

std::vector<Canvas*> Canvas::AllRoots() {
    struct Root {
        Canvas* canvas;
        std::vector<int32_t> path;
    };
    static auto& roots = *new std::vector<Root>();
    static uint32_t version = 0;
    // If canvases have the same sorting order, their positions in the tree of nodes decide. Compute these positions
    // only after nodes have changed.
    if (version != NodeTree::Version()) {
        version = NodeTree::Version();
        roots.clear();
        for (auto* canvas : ActiveCanvases())
            if (canvas->IsRoot()) roots.push_back({canvas, PathOf(*canvas->Node())});
        std::ranges::sort(roots, {}, &Root::path);
    }
    std::vector<Canvas*> all;
    for (const auto& root : roots) all.push_back(root.canvas);
    // Canvases that cover the screen are drawn last, over everything that cameras see.
    std::ranges::stable_sort(all, {}, [](const Canvas* canvas) {
        return std::pair(canvas->_mode == CanvasMode::ScreenOverlay, canvas->SortingOrder);
    });
    return all;
}

/// Computes how many pixels a unit of the canvas has on this screen.
void CanvasScaler::Apply() const {
    const auto canvas = Node()->Get<Canvas>();
    if (!canvas || !canvas->IsRoot()) return;
    if (canvas->Mode() == CanvasMode::World) return canvas->SetScaleFactor(WorldPixelsPerUnit);
    if (!ScaleWithScreen || !(ReferenceResolution.x > 0) || !(ReferenceResolution.y > 0)) return;
    // The screen can need one factor for its width and another one for its height. `Match` says how to mix them. Mix
    // their logarithms, so that growing and shrinking count equally. For example, the middle between half the size
    // (1/2) and double the size (2) is then the original size (1), not 1.25.
    const float width = std::log2(static_cast<float>(Screen::Width()) / ReferenceResolution.x);
    const float height = std::log2(static_cast<float>(Screen::Height()) / ReferenceResolution.y);
    // With `Fits`, use the smaller factor, so that the whole reference resolution is visible.
    canvas->SetScaleFactor(std::exp2(Fits ? std::min(width, height) : width + (height - width) * Match));
}

}
