#include "viewmodel/TabsContext.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TabsContext, Context, FIELD(TabIndex))
VANTREL_TYPE(TabsContextExtended, TabsContext)

void TabsContext::InitWithTabs(std::initializer_list<Ref<Context>> tabs) {
    auto items = List<TabItem>::New();
    for (const auto& tab : tabs) items.Add({tab, nullptr});
    InitWithTabs(std::move(items));
}

void TabsContext::InitWithTabs(List<TabItem> tabs) {
    _tabs = std::move(tabs);
    EnableChildren();
}

void TabsContext::SetTab(TabNumber tab) {
    // Set `_active` first, so that `OnChange` doesn't treat this change as a tap of the player.
    _active = tab;
    TabIndex.Set(tab);
}

const Ref<Context>& TabsContext::operator[](int32_t index) const {
    if (index < 0 || index >= Count()) throw Exception("TabsContext. ContextsList is not properly initialized");
    return _tabs[index].Context;
}

int32_t TabsContext::GetIndex(const Ref<Context>& tab) const {
    for (int32_t i = 0; tab && i < Count(); ++i)
        if (AreEqual(_tabs[i].Context, tab)) return i;
    return -1;
}

TabsContext& TabsContext::SetCallback(const Ref<Context>& tab, Action<> onEnabled) {
    if (const int32_t index = GetIndex(tab); index >= 0) _tabs[index].OnEnabled = std::move(onEnabled);
    return *this;
}

void TabsContext::OnEnabled() { TabIndex.OnChange.Subscribe({this, &TabsContext::OnChange}); }
void TabsContext::OnDisabled() { TabIndex.OnChange.Unsubscribe({this, &TabsContext::OnChange}); }

void TabsContext::EnableChildren() {
    if (_tabs && _active != Hide) (*this)[_active]->Enable();
}

void TabsContext::DisableChildren() {
    if (_tabs && _active != Hide) (*this)[_active]->Disable();
}

/// Called when `TabIndex` has changed. Enables the context of the active tab and disables the others.
void TabsContext::OnChange() {
    // `SetTab` changes `_active` before `TabIndex`. So if they differ here, the player has tapped a tab.
    if (_active != TabIndex) {
        _active = TabIndex;
        OnTabIndexChangeByUser.Raise();
    }
    OnTabIndexChange.Raise();
    for (int32_t i = 0; i < Count(); ++i) {
        const auto tab = _tabs[i];
        if (!tab.Context) continue;
        if (i != _active) {
            tab.Context->Disable();
            continue;
        }
        tab.Context->Enable();
        tab.OnEnabled.SafeInvoke();
    }
}

void TabsContextExtended::OnChange() {
    PreviousIndex = Index();
    TabsContext::OnChange();
}

}
