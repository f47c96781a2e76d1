#include "engine/layout/Layout.h"

#include <algorithm>
#include <vector>

#include "core/Guarded.h"
#include "engine/EngineLog.h"
#include "engine/FrameStep.h"
#include "engine/layout/Axis.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_FRAME_STEP(Layout, &Layout::RebuildMarked)
VANTREL_FRAME_STEP(Reset, &Layout::Clear)

namespace {

// While a layout is rebuilt, it can mark other layouts for a rebuild. Two layouts could mark each other forever. So
// after this number of rounds, the layouts that are still marked wait for the next frame.
constexpr int MaxRounds = 4;

struct State {
    std::vector<Link<RectTransform>> outdated;
    int32_t runningRebuilds = 0;
};
State& GetState() {
    static auto& state = *new State();
    return state;
}

template <class T>
bool Has(const RectTransform& rect) {
    bool has = false;
    rect.Node()->EachActive<T>([&](T&) { has = true; });
    return has;
}

int32_t DepthOf(const RectTransform& rect) {
    int32_t depth = 0;
    for (const auto* node = rect.Node().Get(); node; node = node->Parent().Get()) ++depth;
    return depth;
}

template <class Visit>
void EachChild(const RectTransform& rect, const Visit& visit) {
    const auto& node = *rect.Node();
    for (int32_t i = 0; i < node.ChildCount(); ++i)
        if (const auto child = node.Child(i); child->IsActive())
            if (auto* childRect = RectTransform::Of(child.Get())) visit(*childRect);
}

void Measure(const RectTransform& rect, int32_t axis) {
    // Only an `ILayoutElement` of this node, for example a group, uses the sizes of the children. Without one, don't
    // measure them.
    if (!Has<ILayoutElement>(rect)) return;
    EachChild(rect, [axis](const RectTransform& child) { Measure(child, axis); });
    rect.Node()->EachActive<ILayoutElement>([axis](ILayoutElement& element) {
        Guarded(EngineLog, "Measure", &ObjectOf(&element), [&] { element.Measure(axis); });
    });
}

/// Collects several values and returns the one with the highest priority. If priorities are equal, returns the largest
/// value.
class Choice {
public:
    /// Adds a value. The one with the highest priority wins, or the largest one if priorities are equal. A value below
    /// 0 isn't set, so it is ignored.
    void Offer(float value, int32_t priority) noexcept {
        if (value < 0 || (_isSet && priority < _priority)) return;
        _value = _isSet && priority == _priority ? std::max(_value, value) : value;
        _priority = priority;
        _isSet = true;
    }
    float Value() const noexcept { return _value; }

private:
    float _value = 0;
    int32_t _priority = 0;
    bool _isSet = false;
};

}

/// Marks the topmost rectangle whose layout depends on this one. It is arranged again before the frame is drawn.
void Layout::MarkForRebuild(const Link<RectTransform>& rect) {
    auto* top = rect.Get();
    if (!top || !top->Node()) return;
    // A group places its children by their sizes, so a change inside a group affects the whole group.
    for (auto* parent = top->ParentRect(); parent && Has<ILayoutGroup>(*parent); parent = parent->ParentRect())
        top = parent;
    // Without a group above and without a component that arranges this rectangle, there is nothing to rebuild.
    const bool hasGroupAbove = top != rect.Get();
    if (top->_isMarked || (!hasGroupAbove && !Has<ILayoutController>(*top))) return;
    top->_isMarked = true;
    GetState().outdated.emplace_back(top);
}

/// Arranges the rectangle and everything below it along one axis.
void Layout::Place(RectTransform& rect, int32_t axis) {
    enum class Task { SetOwnSize, PlaceChildren };
    bool hasController = false;
    const auto callControllers = [&](Task wanted) {
        rect.Node()->EachActive<ILayoutController>([&](ILayoutController& controller) {
            hasController = true;
            const auto task = dynamic_cast<ILayoutGroup*>(&controller) ? Task::PlaceChildren : Task::SetOwnSize;
            if (task == wanted)
                Guarded(EngineLog, "Place", &ObjectOf(&controller), [&] { controller.Place(axis); });
        });
    };
    // First set the size of the rectangle, because its children are placed in it. A change of the size marks the
    // rectangle for another rebuild. This isn't necessary, because a rebuild is already running. So restore the old
    // value of `_isMarked` afterwards.
    const bool wasMarked = rect._isMarked;
    callControllers(Task::SetOwnSize);
    rect._isMarked = wasMarked;
    callControllers(Task::PlaceChildren);
    if (hasController) EachChild(rect, [axis](RectTransform& child) { Place(child, axis); });
}

/// Measures all parts from the bottom up and then places them from the top down. Widths come first, because the height
/// of a text depends on its width.
void Layout::Rebuild(const Link<RectTransform>& rect) {
    if (!rect->Node()->IsActive()) return;
    rect->_isMarked = false;
    // `IsRebuilding` returns true while such an object exists.
    struct RebuildCounter {
        RebuildCounter() { ++GetState().runningRebuilds; }
        ~RebuildCounter() { --GetState().runningRebuilds; }
    } const counter;
    for (const int32_t axis : {HorizontalAxis, VerticalAxis}) {
        Measure(*rect, axis);
        // The called components can destroy the rectangle.
        if (rect) Place(*rect, axis);
        if (!rect) break;
    }
}

bool Layout::IsRebuilding() noexcept { return GetState().runningRebuilds > 0; }

/// Returns the size that a rectangle needs. If several components of its node ask for different sizes, `Choice`
/// decides.
LayoutSize Layout::SizeOf(const RectTransform& rect, int32_t axis) {
    Choice min, preferred, flexible;
    rect.Node()->EachActive<ILayoutElement>([&](const ILayoutElement& element) {
        const auto size = element.SizeOn(axis);
        const int32_t priority = element.LayoutPriority();
        min.Offer(size.min, priority);
        preferred.Offer(size.preferred, priority);
        flexible.Offer(size.flexible, priority);
    });
    return {min.Value(), std::max(min.Value(), preferred.Value()), flexible.Value()};
}

bool Layout::IsArranged(const RectTransform& rect) {
    const auto& node = *rect.Node();
    if (!node.IsActive()) return false;
    bool hasIgnorer = false, isWanted = false;
    node.EachActive<ILayoutIgnorer>([&](const ILayoutIgnorer& ignorer) {
        hasIgnorer = true;
        isWanted |= !ignorer.IgnoresLayout();
    });
    // A child can have several components of the type `ILayoutIgnorer`. The group ignores the child only if
    // `IgnoresLayout` returns true for all of them.
    return !hasIgnorer || isWanted;
}

/// Begins with the topmost rectangles.
void Layout::RebuildMarked() {
    auto& outdated = GetState().outdated;
    // Arranging a rectangle can make others outdated, so there are several rounds.
    for (int round = 0; round < MaxRounds && !outdated.empty(); ++round) {
        std::vector<std::pair<int32_t, Link<RectTransform>>> all;
        for (const auto& rect : std::exchange(outdated, {}))
            if (rect && rect->Node()) all.emplace_back(DepthOf(*rect), rect);
        std::ranges::stable_sort(all, {}, [](const auto& each) { return each.first; });
        for (const auto& [depth, rect] : all) {
            // Skip the rectangle if it was rebuilt after it was marked. Then it has no mark any longer.
            if (!rect || !rect->_isMarked) continue;
            rect->_isMarked = false;
            Rebuild(rect);
        }
    }
}

void Layout::Clear() { GetState() = {}; }

}
