/*
 * Keeps the selected tab of the settings form, and of the tabs nested in one of its pages, in step
 * with navigation objects that hold the indexes. An index goes from the navigation to the tabs on
 * setup or refresh, and back when the tab changes.
 */
#include "screens/settings/SettingsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UserReadGuard.h"
#include "services/accounts/AuthManager.h"
#include "services/settings/GameCluster.h"
#include "viewmodel/FormNavigation.h"

namespace vantrel {

VANTREL_TYPE(VariaSettingsContext, Context, FIELD(Tabs), FIELD(ShowServerSelection))
VANTREL_TYPE(SettingsContext, FormContextBase, FIELD(Tabs), FIELD(NewsCount))

void VariaSettingsContext::SetNavigation(Ref<TabNavigation> navigation) {
    _navigation = std::move(navigation);
    // Restore the stored index before subscribing, so that this first selection isn't written
    // back.
    Tabs->SetTab(_navigation->CurrentIndex());
    Tabs->OnTabIndexChange.Subscribe([this] { _navigation->SetCurrentIndex(Tabs->Index()); });
}

void VariaSettingsContext::OnEnabled() {
    const auto clusters = AppModel::Auth().GetClusters();
    ShowServerSelection.Set(clusters && clusters.Count() > 1);
}

void SettingsContext::Initialize(const UserReadGuard&) {
    TabNavigation->SetDefault(Tab::VariaSettings);
    VariaSettings->SetNavigation(TabNavigation->GetChainForTab(Tab::VariaSettings, 0));
    Tabs->OnTabIndexChange.Subscribe({this, &SettingsContext::OnTabIndexChange});
}

void SettingsContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Messages().OnMessagesChanged); }

void SettingsContext::Refresh(const UserReadGuard& user) {
    // Changed messages also lead here. The navigation already holds the index of the open tab by
    // then, so the player stays on it.
    Tabs->TabIndex.Set(TabNavigation->CurrentIndex());
    NewsCount.Set(user.Messages().GetGlobalMessagesUnreadCount());
}

void SettingsContext::OnTabIndexChange() {
    // The order must match `Tab` and the list in `Tabs`: index 3 is `News` and gets the news
    // title. A new tab needs an entry here, or the lookup below reads past the array.
    static constexpr const char* Titles[] = {"forms-settings-helpTabName", "forms-settings-optionsTabName",
                                             "forms-settings-profileTabName", "forms-settings-newsTabName",
                                             "forms-settings-aboutTabName"};
    TabNavigation->SetCurrentIndex(Tabs->Index());
    TitleText.SetLocalizedValue(Titles[Tabs->Index()]);
}

}
