#pragma once

#include "base/List.h"
#include "base/Ref.h"

namespace vantrel {

/// Which tabs to open inside of a form: one index for each level of them.
class TabNavigation : public Object {
public:
    TabNavigation() = default;
    explicit TabNavigation(List<int32_t> path) : _path(std::move(path)) {}

    bool IsEmpty() const noexcept { return !_path || _level >= _path.Count(); }
    /// 0 without a path.
    int32_t CurrentIndex() const { return IsEmpty() ? 0 : _path[_level]; }
    void SetCurrentIndex(int32_t tabIndex);
    /// For a path that asks for nothing.
    void SetDefault(int32_t tabIndex);
    void AddSubtab(int32_t tabIndex);
    /// What the tabs inside of one tab are to open: the rest of the path if it leads there, else the default.
    Ref<TabNavigation> GetChainForTab(int32_t tabIndex, int32_t defaultIndexToOpen) const;

private:
    List<int32_t> _path;  // shared by all levels
    int32_t _level = 0;
};

/// How a form is to be opened.
class FormNavigationState : public Object {
public:
    /// The record that the form's context asks for, its `State`.
    Ref<Object> RawState;
    Ref<vantrel::TabNavigation> TabNavigation;

    /// Shares the path.
    Ref<FormNavigationState> Copy() const;
};

///     AppViewModel::Forms()->Open(FormType::RadarForm, FormNavigation::OpenTab(2));
class FormNavigation {
public:
    static Ref<FormNavigationState> CreateEmpty() { return OpenWithState(nullptr); }
    static Ref<FormNavigationState> OpenTab(int32_t tabIndex);
    /// And the tab inside of that.
    static Ref<FormNavigationState> ThenSubtab(const Ref<FormNavigationState>& state, int32_t tabIndex);
    static Ref<FormNavigationState> OpenWithState(const Ref<Object>& rawState);
    static Ref<FormNavigationState> OpenWithState(const Ref<FormNavigationState>& state, const Ref<Object>& rawState);
};

}
