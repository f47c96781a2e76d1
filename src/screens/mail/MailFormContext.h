#pragma once

#include "screens/forms/FeatureStates.h"
#include "screens/mail/DialogsMailContext.h"
#include "screens/mail/ReportTabs.h"
#include "screens/settings/NewsContexts.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The screen with the player's letters, reports and news.
class MailFormContext : public FormContext<MailState> {
    VANTREL_OBJECT(MailFormContext)
public:
    Child<DialogsMailContext> Letters;
    Child<VantrelWarMailContext> VantrelReports;
    Child<SocialMailContext> SocialReports;
    Child<ScientificMailContext> ScientificReports;
    Child<NewsTabContext> News;
    /// The tabs are in the order of `MailTab`.
    Child<TabsContext> Tabs{
        std::initializer_list<Ref<Context>>{Letters, VantrelReports, SocialReports, ScientificReports, News}};
    IntProperty UnreadDialogsCount, UnreadVantrelReportsCount, UnreadSocialReportsCount, UnreadScientificReportsCount,
        UnreadNewsCount;
    /// True if the visible tab has unread messages that can be marked as read together.
    BoolProperty CanReadAll;

    void SetInEditState();
    void ReadAllState();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<IMailTabItem> Shown() const;
    void OnTabIndexChange();
    void ShowButtons();
};

}
