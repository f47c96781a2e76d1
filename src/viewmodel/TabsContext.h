#pragma once

#include "viewmodel/Context.h"
#include "viewmodel/FormNavigation.h"

namespace vantrel {

/// A tab and an action that runs each time the tab becomes active.
struct TabItem {
    Ref<vantrel::Context> Context;
    Action<> OnEnabled;
};

/// The tabs of a screen. Only the active tab is enabled.
///
///     Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Members, Requests}};
class TabsContext : public Context {
    VANTREL_OBJECT(TabsContext)
    /// The index that means that no tab is active.
    static constexpr int32_t Hide = -1;

    TabsContext() = default;
    explicit TabsContext(std::initializer_list<Ref<Context>> tabs) { InitWithTabs(tabs); }
    explicit TabsContext(List<TabItem> tabs) { InitWithTabs(std::move(tabs)); }

    /// The active tab. Templates set it when the player taps a tab.
    IntProperty TabIndex{Hide};
    /// Raised after the player has changed the tab.
    Notice<> OnTabIndexChangeByUser;
    /// Raised after every change of the tab.
    Notice<> OnTabIndexChange;

    void InitWithTabs(std::initializer_list<Ref<Context>> tabs);
    void InitWithTabs(List<TabItem> tabs);
    int32_t Index() const noexcept { return _active; }
    void SetTab(TabNumber tab);
    int32_t Count() const { return _tabs ? _tabs.Count() : 0; }
    /// Returns the tab with this index. Throws if the index is invalid.
    const Ref<Context>& operator[](int32_t index) const;
    /// Returns the index of a tab. Returns -1 if the context isn't one of the tabs.
    int32_t GetIndex(const Ref<Context>& tab) const;
    TabsContext& SetCallback(const Ref<Context>& tab, Action<> onEnabled);

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void EnableChildren() override;
    void DisableChildren() override;
    virtual void OnChange();

private:
    List<TabItem> _tabs;
    int32_t _active = Hide;
};

/// Like `TabsContext`, but remembers the tab that the player has left.
class TabsContextExtended : public TabsContext {
    VANTREL_OBJECT(TabsContextExtended)
    using TabsContext::TabsContext;

    /// The index of the tab that the player has left by tapping another one. Only taps count: after a change by
    /// `SetTab`, this is the index of the new tab.
    int32_t PreviousIndex = 0;

protected:
    void OnChange() override;
};

}
