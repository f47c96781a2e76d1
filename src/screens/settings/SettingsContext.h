#pragma once

#include "screens/settings/AccountContexts.h"
#include "screens/settings/HelpContexts.h"
#include "screens/settings/NewsContexts.h"
#include "screens/settings/OptionsContext.h"
#include "screens/settings/ServerContexts.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// A tab of `SettingsContext`. It contains two further tabs: the options, and the list of game worlds.
class VariaSettingsContext : public Context {
    VANTREL_OBJECT(VariaSettingsContext)
public:
    Child<OptionsContext> Options;
    Child<ServerSelectionSettingsContext> ServerSelectionSettings;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Options, ServerSelectionSettings}};
    /// True if there are several game worlds.
    BoolProperty ShowServerSelection;

    /// Opens the tab whose index is stored in `navigation`. If the player selects another tab later, stores its index
    /// in `navigation`.
    void SetNavigation(Ref<TabNavigation> navigation);

protected:
    void OnEnabled() override;

private:
    Ref<TabNavigation> _navigation;
};

class SettingsContext : public FormContextBase {
    VANTREL_OBJECT(SettingsContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, Help = 0, VariaSettings = 1, Profile = 2, News = 3, About = 4)

    Child<HelpContext> Help;
    Child<VariaSettingsContext> VariaSettings;
    Child<ProfileContext> Profile;
    Child<NewsTabContext> News;
    Child<AboutContext> About;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Help, VariaSettings, Profile, News, About}};
    /// The number of unread news.
    IntProperty NewsCount;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnTabIndexChange();
};

}
