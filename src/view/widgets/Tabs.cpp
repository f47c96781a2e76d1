#include "view/widgets/Tabs.h"

#include "base/Register.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Shadow.h"
#include "engine/widgets/Text.h"

namespace vantrel {

VANTREL_TYPE(BaseTabButton, Component)
VANTREL_TYPE(UUITabButton, BaseTabButton,
    FIELD(TargetGraphics), FIELD(ActiveStateSprite), FIELD(Text), FIELD(ActiveTextColor), FIELD(Outline),
    FIELD(ActiveOutline), FIELD(ActiveElement), FIELD(DisableOnActiveElement))
VANTREL_TYPE(TabButtonBehaviour, Component, METHOD(OnClick))
VANTREL_TYPE(UUITabButtonBehaviour, TabButtonBehaviour)
VANTREL_TYPE(BaseTabManager, Component,
    FIELD(Buttons), FIELD(Tabs), FIELD(CommonPage), FIELD(StartIndex), METHOD(SelectTabWithIndex))
VANTREL_TYPE(UUITabManager, BaseTabManager)

void UUITabButton::WhenCreated() {
    if (TargetGraphics) _sprite = TargetGraphics->OverrideSprite();
    if (Text) _textColor = Text->Color();
    if (Outline) _outline = Outline->EffectDistance();
}

void UUITabButton::ShowState(bool active) {
    if (TargetGraphics) TargetGraphics->SetOverrideSprite(active ? ActiveStateSprite : _sprite);
    if (Outline) Outline->SetEffectDistance(active ? ActiveOutline : _outline);
    if (Text) Text->SetColor(active ? ActiveTextColor : _textColor);
    if (ActiveElement) ActiveElement->SetActive(active);
    if (active && DisableOnActiveElement) DisableOnActiveElement->SetActive(false);
}

/// Lets each button select the tab with the same index. Hides all pages except the one with the index `StartIndex`.
void BaseTabManager::WhenCreated() {
    for (int32_t i = 0; Buttons && i < Buttons.Count(); ++i)
        if (Buttons[i])
            AddClick(*Buttons[i])->SetClickCallback([self = Link<BaseTabManager>(this), i] {
                if (self) self->OnTap(i);
            });
    if (Tabs)
        for (const auto& tab : Tabs)
            if (tab) tab->SetActive(false);
    SelectTabWithIndex(StartIndex);
    _isInitialized = true;
}

/// Selects a tab after a tap on its button. If this button is to the right of the previous one, the new page slides in
/// from the right, otherwise from the left.
void BaseTabManager::OnTap(int32_t index) {
    constexpr float Offset = 90;
    const int32_t before = _selectedIndex;
    SelectTabWithIndex(index);
    if (_selectedIndex != before)
        SlideIn(CommonPage ? CommonPage : _selectedTab, _selectedIndex > before ? Offset : -Offset);
}

/// Lets a page slide in. It starts `offset` to the right of its place, or to the left if `offset` is negative.
void BaseTabManager::SlideIn(const Link<SceneNode>& page, float offset) {
    _slide.Finish();
    const auto* rect = page ? RectTransform::Of(page.Get()) : nullptr;
    // Only move pages whose width follows their parent. A page with a fixed width can be in a layout group, which also
    // sets its position. The page would then jump between the two positions.
    const bool hasFixedWidth = rect && rect->AnchorMin().x == rect->AnchorMax().x;
    if (!rect || hasFixedWidth) return;
    const auto show = [page, offset, x = rect->AnchoredPosition().x](float remaining) {
        auto* moved = page ? RectTransform::Of(page.Get()) : nullptr;
        if (!moved) return;
        if (remaining > 0) Movement::ReportAnimation();
        // `remaining` goes from 1 to 0. Its square changes fast at first and then more slowly, so the page slows down
        // before it stops.
        moved->SetAnchoredPosition({x + offset * remaining * remaining, moved->AnchoredPosition().y});
    };
    _slide.GoTo(*this, /*from=*/1, /*to=*/0, /*seconds=*/0.12f, show);
}

void BaseTabManager::SetSelectedIndex(int32_t index) {
    // If the component isn't ready yet, `WhenCreated` shows the tab later.
    if (_isInitialized)
        SelectTabWithIndex(index);
    else
        StartIndex = index;
}

void BaseTabManager::SelectTabWithIndex(int32_t index) {
    if (index == _selectedIndex) return;
    if (_selectedButton) _selectedButton->SetSelected(false);
    if (index >= 0 && Tabs && index < Tabs.Count()) {
        // Several buttons can show the same page. Then this page just stays visible.
        if (Tabs[index] != _selectedTab) {
            if (_selectedTab) _selectedTab->SetActive(false);
            _selectedTab = Tabs[index];
        }
        if (_selectedTab) _selectedTab->SetActive(true);
    }
    if (index >= 0 && Buttons && index < Buttons.Count()) {
        _selectedButton = Buttons[index] ? Buttons[index]->Get<ITabBehaviour>() : nullptr;
        if (_selectedButton) _selectedButton->SetSelected(true);
    }
    _selectedIndex = index;
    if (_isInitialized) OnSelectedIndexChanged.Raise();
}

Link<TabButtonBehaviour> UUITabManager::AddClick(SceneNode& button) { return button.Add<UUITabButtonBehaviour>(); }

}
