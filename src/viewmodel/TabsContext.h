#pragma once

#include "viewmodel/Context.h"

namespace vantrel {

/// A tab, and what to do each time it becomes the active one.
struct TabItem {
    Ref<vantrel::Context> Context;
    Action<> OnEnabled;
};

/// The tabs of a screen, of which only the active one is enabled.
///
///     Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Members, Requests}};
class TabsContext : public SimpleContext {
    VANTREL_OBJECT(TabsContext)
    /// No active tab.
    static constexpr int32_t Hide = -1;

    TabsContext() = default;
    explicit TabsContext(std::initializer_list<Ref<Context>> tabs) { InitWithTabs(tabs); }
    explicit TabsContext(List<TabItem> tabs) { InitWithTabs(std::move(tabs)); }

    /// The active tab as the screen shows it; tapping another one sets it.
    IntProperty TabIndex{Hide};
    /// After the player changed it.
    Notice<> OnTabIndexChangeByUser;
    /// After every change.
    Notice<> OnTabIndexChange;

    void InitWithTabs(std::initializer_list<Ref<Context>> tabs);
    void InitWithTabs(List<TabItem> tabs);
    int32_t Index() const noexcept { return _active; }
    void SetTab(int32_t tabIndex);
    int32_t Count() const { return _tabs ? _tabs.Count() : 0; }
    /// Throws outside of the tabs.
    const Ref<Context>& operator[](int32_t index) const;
    /// -1 for one that is no tab.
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

/// Remembers the tab that the player left.
class TabsContextExtended : public TabsContext {
    VANTREL_OBJECT(TabsContextExtended)
    using TabsContext::TabsContext;

    int32_t PreviousIndex = 0;

protected:
    void OnChange() override;
};

}
