#include "viewmodel/FormNavigation.h"

namespace vantrel {

void TabNavigation::SetCurrentIndex(int32_t tabIndex) {
    if (IsEmpty())
        AddSubtab(tabIndex);
    else
        _path[_level] = tabIndex;
}

void TabNavigation::SetDefault(int32_t tabIndex) {
    if (IsEmpty()) AddSubtab(tabIndex);
}

void TabNavigation::AddSubtab(int32_t tabIndex) {
    if (!_path) _path = List<int32_t>::New();
    _path.Add(tabIndex);
}

Ref<TabNavigation> TabNavigation::GetChainForTab(int32_t tabIndex, int32_t defaultIndexToOpen) const {
    if (IsEmpty()) return New<TabNavigation>();
    if (CurrentIndex() != tabIndex) return New<TabNavigation>(List<int32_t>{defaultIndexToOpen});
    auto rest = New<TabNavigation>(_path);
    rest->_level = _level + 1;
    return rest;
}

Ref<FormNavigationState> FormNavigationState::Copy() const { return New<FormNavigationState>(*this); }

Ref<FormNavigationState> FormNavigation::OpenTab(int32_t tabIndex) {
    return ThenSubtab(CreateEmpty(), tabIndex);
}

Ref<FormNavigationState> FormNavigation::ThenSubtab(const Ref<FormNavigationState>& state, int32_t tabIndex) {
    state->TabNavigation->AddSubtab(tabIndex);
    return state;
}

Ref<FormNavigationState> FormNavigation::OpenWithState(const Ref<Object>& rawState) {
    auto state = New<FormNavigationState>();
    state->RawState = rawState;
    state->TabNavigation = New<TabNavigation>();
    return state;
}

Ref<FormNavigationState> FormNavigation::OpenWithState(const Ref<FormNavigationState>& state,
                                                       const Ref<Object>& rawState) {
    state->RawState = rawState;
    return state;
}

}
