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
    const auto group = Node()->Get<LinearLayoutGroup>();
    const float free = RectTransform::Of(Node().Get())->Width() - MaxWidth;
    if (group) group->SetPadding(New<RectOffset>(ToInt32(free / 2), ToInt32(free / 2), 0, 0));
}

void Footer::EachFrameLate() {
    bool isShown = false;
    for (int32_t i = 0; i < Node()->ChildCount(); ++i) isShown |= Node()->Child(i)->IsActiveSelf();
    Node()->Get<Image>()->SetEnabled(isShown);
    const int32_t height = isShown ? ToInt32(RectTransform::Of(Node().Get())->Height()) : 0;
    const int32_t before = std::exchange(_height, height);
    if (height == before) return;
    const auto content = Node()->Parent()->Get<ScrollView>()->Content->Node()->Get<LinearLayoutGroup>();
    const auto padding = New<RectOffset>(*content->Padding());
    padding->Bottom += height - before;
    content->SetPadding(padding);
}

}
