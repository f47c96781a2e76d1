#pragma once

#include "base/List.h"
#include "base/Ref.h"

namespace vantrel {

/// The index of a tab. Most screens number their tabs with an enumeration, so this can be an enumerator too.
class TabNumber {
public:
    TabNumber(int32_t index) noexcept : _index(index) {}
    template <class E>
        requires std::is_enum_v<E>
    TabNumber(E tab) noexcept : _index(static_cast<int32_t>(tab)) {}
    operator int32_t() const noexcept { return _index; }

private:
    int32_t _index;
};

/// The tabs to open in a screen. Tabs can contain further tabs, so there is one index for each level.
class TabNavigation : public Object {
public:
    TabNavigation() = default;
    explicit TabNavigation(List<int32_t> path) : _path(std::move(path)) {}

    /// Returns true if no tab is chosen on this level.
    bool IsEmpty() const noexcept { return !_path || _level >= _path.Count(); }
    /// Returns the index of the tab to open on this level. Returns 0 if none is chosen.
    int32_t CurrentIndex() const { return IsEmpty() ? 0 : _path[_level]; }
    void SetCurrentIndex(TabNumber tab);
    /// Chooses a tab on this level, but only if none is chosen yet.
    void SetDefault(TabNumber tab);
    void AddSubtab(TabNumber tab);
    /// Returns the tabs to open inside `tab`. For example, the path {2, 1} opens tab 2 of the screen, and tab 1 inside
    /// it. So `GetChainForTab(2, 0)` returns {1}. The path contains nothing for the inside of tab 3, so
    /// `GetChainForTab(3, 0)` returns {0}, which is `defaultIndexToOpen`.
    Ref<TabNavigation> GetChainForTab(TabNumber tab, int32_t defaultIndexToOpen) const;

private:
    List<int32_t> _path;  // shared by all levels
    int32_t _level = 0;
};

/// The data with which a screen is opened: its state and the tabs to show.
class FormNavigationState : public Object {
public:
    /// The data for the screen. It becomes the `State` of the screen's context.
    Ref<Object> RawState;
    Ref<vantrel::TabNavigation> TabNavigation;

    /// Returns a copy. The copy and the original share one `TabNavigation` object, so a change of the tabs changes
    /// both.
    Ref<FormNavigationState> Copy() const;
};

/// Creates a `FormNavigationState`:
///
///     AppViewModel::Forms()->Open(FormType::RadarForm, FormNavigation::OpenTab(2));
class FormNavigation {
public:
    static Ref<FormNavigationState> CreateEmpty() { return OpenWithState(nullptr); }
    static Ref<FormNavigationState> OpenTab(TabNumber tab);
    /// Adds a level to the tabs that `state` opens, and returns the same `state`. To open tab 1 inside tab 2, call
    /// `ThenSubtab(OpenTab(2), 1)`.
    static Ref<FormNavigationState> ThenSubtab(const Ref<FormNavigationState>& state, TabNumber tab);
    static Ref<FormNavigationState> OpenWithState(const Ref<Object>& rawState);
    static Ref<FormNavigationState> OpenWithState(const Ref<FormNavigationState>& state, const Ref<Object>& rawState);
};

}
