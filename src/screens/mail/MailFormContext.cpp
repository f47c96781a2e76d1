#include "screens/mail/MailFormContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

VANTREL_TYPE(MailFormContext, FormContextBase,
    FIELD(Tabs), FIELD(UnreadDialogsCount), FIELD(UnreadVantrelReportsCount), FIELD(UnreadSocialReportsCount),
    FIELD(UnreadScientificReportsCount), FIELD(UnreadNewsCount), FIELD(CanReadAll), METHOD(SetInEditState),
    METHOD(ReadAllState))

/// Prepares the tabs. If the caller has asked for the reports about generals, opens the list of their fights with
/// monsters.
void MailFormContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-MailClient-mailDefaultTitle");
    const auto& state = *NotEmptyState();
    if (state.TabToOpen == MailTab::VantrelReports && state.IsGeneralsReport)
        VantrelReports->SetTab(VantrelWarMailContext::Tab::Monsters);
    // A quest asks the player to open the letters. Complete it when this tab opens.
    Tabs->SetCallback(Letters, [] {
        QuestCompletionByClient::TryComplete(AppModel::ReadUser(), QuestCompletionByClientCode::OpenMail,
                                             /*param=*/0);
    });
    Tabs->OnTabIndexChange.Subscribe({this, &MailFormContext::OnTabIndexChange});
    // The button that marks everything as read works on the open list. So update this button when another list opens,
    // or when a list gets its first or loses its last unread report.
    const Action<> showButtons{this, &MailFormContext::ShowButtons};
    VantrelReports->Tabs->OnTabIndexChange.Subscribe(showButtons);
    for (const auto& list : std::initializer_list<Ref<ReportsContext>>{
             VantrelReports->Common, VantrelReports->Monsters, SocialReports, ScientificReports})
        list->HasUnread.OnChange.Subscribe(showButtons);
}

void MailFormContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Messages().OnMessagesChanged); }

/// Shows on the tabs how many conversations, reports and news are unread. Reports about battles are called `Vantrel`.
/// Also opens the tab `TabToOpen`. At first, this is the tab that the caller has asked for. Later, it is the tab that
/// the player has selected, because OnTabIndexChange() stores it there.
void MailFormContext::Refresh(const UserReadGuard& user) {
    using enum AdviserTypeId;
    const auto& mail = user.Messages().Repository();
    const bool hasGenerals = Features()->Generals->Enabled;
    UnreadDialogsCount.Set(mail.GetUnreadDialogsCount());
    UnreadSocialReportsCount.Set(mail.GetUnreadReportsCount(List<AdviserTypeId>{Diplomatic, Trade}));
    UnreadScientificReportsCount.Set(mail.GetUnreadReportsCount(Scientific));
    UnreadVantrelReportsCount.Set(mail.GetUnreadReportsCount(Vantrel) +
                                  (hasGenerals ? mail.GetUnreadReportsCount(GeneralsMonster) : 0));
    UnreadNewsCount.Set(user.Messages().GetGlobalMessagesUnreadCount());
    Tabs->TabIndex.Set(NotEmptyState()->TabToOpen);
}

void MailFormContext::OnTabIndexChange() {
    NotEmptyState()->TabToOpen = MailTab{Tabs->Index()};
    ShowButtons();
}

void MailFormContext::ShowButtons() {
    const auto tab = Shown();
    CanReadAll.Set(tab && tab->CanReadAll());
}

Ref<IMailTabItem> MailFormContext::Shown() const { return (*Tabs)[Tabs->Index()].As<IMailTabItem>(); }

void MailFormContext::SetInEditState() {
    if (const auto tab = Shown()) tab->UpdateEditMode();
}

void MailFormContext::ReadAllState() {
    if (const auto tab = Shown()) tab->ReadAll();
}

}
