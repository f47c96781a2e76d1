#include "view/binding/toolkit/SwipeBindings.h"

#include "base/Register.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/ScrollView.h"

namespace vantrel {

VANTREL_TYPE(SwipeBinding, BaseBinding, nullptr, FIELD(Next), FIELD(Previous))
VANTREL_TYPE(ScrollMemoryBinding, NumericBinding, nullptr)

void SwipeBinding::RegisterPaths() {
    RegisterPath(Next);
    RegisterPath(Previous);
}

void SwipeBinding::WhenCreated() {
    BaseBinding::WhenCreated();
    Node()->GetOrAdd<UUISwipeController>()->Swiped.Subscribe({this, &SwipeBinding::OnSwiped});
}

void SwipeBinding::OnSwiped(SwipeDirections direction) {
    if (const auto command = FindCommand(direction == SwipeDirections::Left ? Next : Previous)) command.Execute({});
}

/// Stores the scroll position of the old page and restores the position that the new page had when it was last shown.
void ScrollMemoryBinding::ApplyNewValue(double value) {
    const auto view = Node()->Get<ScrollView>();
    if (!view || !view->Content) return;
    if (_shownPage >= 0) _scrollPositions[_shownPage] = view->Content->AnchoredPosition();
    _shownPage = static_cast<int32_t>(value);
    // Wait until the layout has computed the size of the new content.
    CallLater(0, [this, page = _shownPage] {
        const auto view = Node()->Get<ScrollView>();
        if (page == _shownPage && view && view->Content) view->Content->SetAnchoredPosition(_scrollPositions[page]);
    });
}

}
