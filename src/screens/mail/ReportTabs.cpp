#include "screens/mail/ReportTabs.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/BattleResult.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/GetMessagesCommands.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestIds.h"
#include "model/quests/TriggerManager.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/mail/WarReportItemContext.h"
#include "screens/quests/QuestsUtils.h"
#include "services/text/Localized.h"
#include "viewmodel/Ask.h"

namespace vantrel {

VANTREL_TYPE(ReportsContext, RefreshableContext,
    FIELD(Reports), FIELD(DropDown), FIELD(MessagesEditMode), FIELD(CanEdit), FIELD(IsWaiting), FIELD(IsEmpty),
    FIELD(ResetVloc), FIELD(LastScrollPosition), FIELD(ScrollIndex), METHOD(RemoveAllReports))
VANTREL_TYPE(WarMailContext, ReportsContext)
VANTREL_TYPE(GeneralsVantrelMailContext, ReportsContext)
VANTREL_TYPE(SocialMailContext, ReportsContext)
VANTREL_TYPE(ScientificMailContext, ReportsContext)
VANTREL_TYPE(VantrelWarMailContext, RefreshableContext,
    FIELD(Tabs), FIELD(CommonUnreadMessageCount), FIELD(MonsterUnreadMessageCount), FIELD(ShowMonsterTab),
    FIELD(MessagesEditMode), FIELD(CanEdit))

void ReportsContext::Initialize(const UserReadGuard&) {
    DropDown->Set(GetFilters(), 0);
    DropDown->OnItemSelected.Subscribe(_onFilter);
}

/// Requests the newest reports whenever the tab opens. Until they arrive, the list shows the reports that are already
/// known.
void ReportsContext::OnEnabled() {
    SetEditMode(false);
    IsWaiting.Set(true);
    New<GetNewestMessagesCmd>(Advisers())  // each adviser stands for one group of reports
        ->IfOk({this, &ReportsContext::OnFetched})
        ->IfFinished({this, &ReportsContext::OnFinished})
        ->Execute();
}

void ReportsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Messages().OnMessagesChanged);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged);
}

/// Lists the reports that match the filter, and scrolls to the report that a quest asks for.
void ReportsContext::Refresh(const UserReadGuard& user) {
    Fill(user);
    ScrollToTarget();
    // Show the delete buttons in new rows too. If the list is empty now, leave the edit mode.
    SetEditMode(MessagesEditMode);
    IsEmpty.Set(Reports->Count() == 0);
    HasUnread.Set(_matchingReports.Any([](const auto& report) { return !report->Header->IsRead; }));
    if (_areReportsLoaded) CompleteObsoleteQuests(user);
}

void ReportsContext::ScrollToTarget() {
    const auto& rows = *Reports;
    int32_t index = 0;
    while (index < rows.Count() && !rows[index]->WizardTarget) ++index;
    const int64_t targetId = index < rows.Count() ? rows[index]->MessageId : 0;
    const bool isNewTarget = targetId != _targetId;
    _targetId = targetId;
    if (isNewTarget && targetId != 0) ScrollIndex.Set(index);
}

void ReportsContext::SetEditMode(bool isOn) {
    CanEdit.Set(Reports->Count() > 0);
    MessagesEditMode.Set(isOn && CanEdit);
    for (int32_t i = 0; i < Reports->Count(); ++i) (*Reports)[i]->IsInEditMode.Set(MessagesEditMode);
}

void ReportsContext::UpdateEditMode() { SetEditMode(!MessagesEditMode); }

List<int64_t> ReportsContext::AllIds() const {
    return _matchingReports.Select([](const auto& report) { return report->Header->Id; });
}

void ReportsContext::ReadAll() {
    if (_matchingReports.IsNullOrEmpty()) return;
    const auto user = AppModel::EditUser();
    user.Messages().MarkMessagesAsRead(AllIds());
    OnReadAll(user);
}

void ReportsContext::RemoveAllReports() {
    if (_matchingReports.IsNullOrEmpty()) return;
    vantrel::Ask(Warning(Localized("forms-MailClient-AreYouSureAboutRemoveAll")), [self = Ref(this), ids = AllIds()] {
        self->SetEditMode(false);
        const auto user = AppModel::EditUser();
        user.Messages().RemoveMessages(ids);
        self->OnReadAll(user);  // deleted reports count as read
    });
}

static void Complete(const UserReadGuard& user, QuestCompletionByClientCode code, int32_t parameter) {
    QuestCompletionByClient::TryComplete(user, code, parameter);
}

/// A tutorial quest asks the player to read a report from a certain adviser. Completes this quest. Each adviser stands
/// for one group of reports, for example battle reports.
static void CompleteReading(const UserReadGuard& user, AdviserTypeId group) {
    Complete(user, QuestCompletionByClientCode::OpenAdviser, static_cast<int32_t>(group));
}

MailHelper::VantrelReportsTypes WarMailContext::VantrelType{};

List<AdviserTypeId> WarMailContext::Advisers() const { return {AdviserTypeId::Vantrel}; }

void WarMailContext::Initialize(const UserReadGuard& user) {
    ReportsContext::Initialize(user);
    if (Features()->PromotionOffers->Enabled) AppModel::Promotions().Triggers->BattleReportsVisit();
}

/// Finds the unread report that gets a pointer, so that the player opens it. After a tap on the button of the quest
/// about special abilities, this is the report of a battle in which troops use them. If the player hasn't tapped the
/// button of any quest, it is a report about troops that have returned since the last visit. Returns null if there is
/// no such report. After finding a report, forgets the quest, so that the next refresh doesn't find another report.
static Ref<Message> TakeQuestReport(const UserReadGuard& user) {
    auto& tappedQuest = QuestsUtils::Hints().LastTappedQuest;
    const bool isAboutAbilities = tappedQuest == FluentQuestId::OpenReportWithSpecialAbilities;
    if (!isAboutAbilities && tappedQuest != QuestHints::NoQuest) return nullptr;
    const auto report = user.Messages().Repository().Messages().FirstOrDefault([&](const auto& message) {
        const auto& body = *message->Body;
        if (message->Header->IsRead) return false;
        if (!isAboutAbilities)
            return body.TypeId == MessageTypeId::TroopsSentBack &&
                   body.Time >= user.Stats().LastSignInTimePrev().value_or(DateTime());
        // The battle that shows the special abilities is part of the tutorial. Its defender has the id 0. Monsters have
        // this id too.
        return body.TypeId == MessageTypeId::BattleResult && body.BattleResult &&
               body.BattleResult->DefenderUserId == 0 && !body.BattleResult->OwnSpecialAbilities.IsNullOrEmpty();
    });
    constexpr int32_t AlreadyFound = 0;  // neither a quest nor `NoQuest`
    if (report) tappedQuest = AlreadyFound;
    return report;
}

void WarMailContext::Fill(const UserReadGuard& user) {
    VantrelType = MailHelper::VantrelReportsTypes{DropDown->Index()};
    ShowRows<WarReportItemContext>(user, MailHelper::GetVantrelReports(user, VantrelType));
    if (const auto found = TakeQuestReport(user)) _questReportId = found->Header->Id;
    for (int32_t i = 0; i < Reports->Count(); ++i)
        (*Reports)[i]->WizardTarget.Set((*Reports)[i]->MessageId == _questReportId);
}

void WarMailContext::CompleteObsoleteQuests(const UserReadGuard& user) {
    if (!MailHelper::ContainsReinforcementReport(user)) CompleteReading(user, AdviserTypeId::Vantrel);
    if (!MailHelper::ContainsFirstBattleReport(user)) Complete(user, QuestCompletionByClientCode::OpenBattleReport, 0);
    if (!MailHelper::ContainsFakeFCBattleReport(user))
        Complete(user, QuestCompletionByClientCode::ReadBattleReportWithSpecialAbilities, 0);
}

void WarMailContext::OnReadAll(const UserReadGuard& user) {
    CompleteReading(user, AdviserTypeId::Vantrel);
}

List<AdviserTypeId> GeneralsVantrelMailContext::Advisers() const { return {AdviserTypeId::GeneralsMonster}; }

void GeneralsVantrelMailContext::Fill(const UserReadGuard& user) {
    ShowRows<MonstersVantrelReportItemContext>(user, MailHelper::GetMonsterReports(user));
}

List<AdviserTypeId> SocialMailContext::Advisers() const { return {AdviserTypeId::Diplomatic, AdviserTypeId::Trade}; }

void SocialMailContext::Fill(const UserReadGuard& user) {
    ShowRows<SocialReportItemContext>(
        user, MailHelper::GetSocialReports(user, MailHelper::SocialReportsTypes{DropDown->Index()}));
}

List<AdviserTypeId> ScientificMailContext::Advisers() const { return {AdviserTypeId::Scientific}; }

void ScientificMailContext::Fill(const UserReadGuard& user) {
    ShowRows<ScientificReportItemContext>(
        user, MailHelper::GetScientificReports(user, MailHelper::ScientificReportsTypes{DropDown->Index()}));
}

void ScientificMailContext::OnReadAll(const UserReadGuard& user) {
    CompleteReading(user, AdviserTypeId::Scientific);
}

Ref<ReportsContext> VantrelWarMailContext::Shown() const { return (*Tabs)[Tabs->Index()].Cast<ReportsContext>(); }
void VantrelWarMailContext::ReadAll() { Shown()->ReadAll(); }
void VantrelWarMailContext::UpdateEditMode() { Shown()->UpdateEditMode(); }

/// The tab has two lists: one for battle reports, and one for fights with monsters. Opens the list of battle reports.
/// The tab's buttons for deleting reports always belong to the open list. So `FollowEditMode` updates them when the
/// other list opens or when a list changes.
void VantrelWarMailContext::SetUp() {
    SetTab(Tab::Common);
    const Action<> followEditMode{this, &VantrelWarMailContext::FollowEditMode};
    for (const auto& list : std::initializer_list<Ref<ReportsContext>>{Common, Monsters}) {
        list->MessagesEditMode.OnChange.Subscribe(followEditMode);
        list->CanEdit.OnChange.Subscribe(followEditMode);
    }
    Tabs->OnTabIndexChange.Subscribe(followEditMode);
}

void VantrelWarMailContext::Initialize(const UserReadGuard& user) {
    ShowMonsterTab.Set(Features()->Generals->Enabled && user.RawGameData()->MonstersData && user.MapPos());
}

void VantrelWarMailContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Messages().OnMessagesChanged);
}

void VantrelWarMailContext::Refresh(const UserReadGuard& user) {
    const auto& mail = user.Messages().Repository();
    CommonUnreadMessageCount.Set(mail.GetUnreadReportsCount(AdviserTypeId::Vantrel));
    MonsterUnreadMessageCount.Set(mail.GetUnreadReportsCount(AdviserTypeId::GeneralsMonster));
}

}
