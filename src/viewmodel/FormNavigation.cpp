/*
 * Builds the data that a screen is opened with and edits its path of tab indexes, where each level
 * of nested tabs reads its own entry.
 */
#include "viewmodel/FormNavigation.h"

namespace vantrel {

void TabNavigation::SetCurrentIndex(TabNumber tab) {
    if (IsEmpty())
        AddSubtab(tab);
    else
        _path[_level] = tab;
}

void TabNavigation::SetDefault(TabNumber tab) {
    if (IsEmpty()) AddSubtab(tab);
}

void TabNavigation::AddSubtab(TabNumber tab) {
    if (!_path) _path = List<int32_t>::New();
    // Appends at the end of the whole path, which is `_level` only if this level is still empty.
    _path.Add(tab);
}

Ref<TabNavigation> TabNavigation::GetChainForTab(TabNumber tab, int32_t defaultIndexToOpen) const {
    if (IsEmpty()) return New<TabNavigation>();
    if (CurrentIndex() != tab) return New<TabNavigation>(List<int32_t>{defaultIndexToOpen});
    // Both objects share one list, so a tab set through `rest` also changes this path. With the
    // path {2}, `GetChainForTab(2, 5)` returns an empty chain and ignores the 5.
    auto rest = New<TabNavigation>(_path);
    rest->_level = _level + 1;
    return rest;
}

Ref<FormNavigationState> FormNavigationState::Copy() const { return New<FormNavigationState>(*this); }

Ref<FormNavigationState> FormNavigation::OpenTab(TabNumber tab) {
    return ThenSubtab(CreateEmpty(), tab);
}

Ref<FormNavigationState> FormNavigation::ThenSubtab(const Ref<FormNavigationState>& state, TabNumber tab) {
    state->TabNavigation->AddSubtab(tab);
    return state;
}

Ref<FormNavigationState> FormNavigation::OpenWithState(const Ref<Object>& rawState) {
    auto state = New<FormNavigationState>();
    state->RawState = rawState;
    // `ThenSubtab` dereferences this without a null check, so create it even when no tab is
    // chosen.
    state->TabNavigation = New<TabNavigation>();
    return state;
}

Ref<FormNavigationState> FormNavigation::OpenWithState(const Ref<FormNavigationState>& state,
                                                       const Ref<Object>& rawState) {
    state->RawState = rawState;
    return state;
}

}
