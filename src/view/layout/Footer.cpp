#include "view/layout/Footer.h"

#include <utility>

#include "base/Number.h"
#include "base/Register.h"
#include "engine/layout/LayoutGroup.h"
#include "engine/layout/RectTransform.h"
#include "engine/math/RectOffset.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/ScrollView.h"

namespace vantrel {

VANTREL_TYPE(Footer, Component, nullptr, FIELD(MaxWidth))

void Footer::Narrow() {
    const auto* rectangle = RectTransform::Of(Node().Get());
    const auto group = Node()->Get<LinearLayoutGroup>();
    if (!rectangle || !group) return;
    const int32_t free = ToInt32((rectangle->Width() - MaxWidth) / 2);
    group->SetPadding(New<RectOffset>(free, free, 0, 0));
}

void Footer::EachFrameLate() {
    bool isShown = false;
    for (int32_t i = 0; i < Node()->ChildCount(); ++i) isShown |= Node()->Child(i)->IsActiveSelf();
    if (const auto background = Node()->Get<Image>()) background->SetEnabled(isShown);
    const auto* rectangle = RectTransform::Of(Node().Get());
    const auto view = Node()->Parent()->Get<ScrollView>();
    const auto content = view && view->Content ? view->Content->Node()->Get<LinearLayoutGroup>() : nullptr;
    if (!rectangle || !content) return;
    const int32_t height = isShown ? ToInt32(rectangle->Height()) : 0;
    const int32_t before = std::exchange(_height, height);
    if (height == before) return;
    const auto padding = New<RectOffset>(*content->Padding());
    padding->Bottom += height - before;
    content->SetPadding(padding);
}

}
