#include "screens/scene/AutoOpenContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/TroopsOrderId.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/messages/GlobalMessage.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/BattleResult.h"
#include "model/settings/FeatureSettings.h"
#include "screens/controls/PopupQueue.h"
#include "screens/forms/MailStates.h"
#include "screens/forms/NoticeStates.h"
#include "screens/scene/MainSceneManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/IsPopupOpen.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AutoFirstOpenContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.AutoFirstOpenContext")
VANTREL_TYPE(PromotionPackDelayedActionsContext, RefreshableContext,
    "Assets.Mobile.ViewModel.MainScene.PromotionPackDelayedActionsContext")
VANTREL_TYPE(ServiceMessageDelayedActionsContext, RefreshableContext,
    "Assets.Mobile.ViewModel.MainScene.ServiceMessageDelayedActionsContext")
VANTREL_TYPE(AutoReportOpeningContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.AutoReportOpeningContext")

static constexpr int32_t LastLevelOfReports = 20;

bool AutoFirstOpenContext::IsConditionsSatisfied() const {
    const auto settings = Features()->PromotionOffers->AutoOpen;
    return _queries.IsEmpty() || _openedCount >= (settings ? settings->FirstOpenedCountLimit : 1);
}

void AutoFirstOpenContext::PreventAutoStart() {
    _autoStartDenied = true;
    _queries.Clear();
}

void AutoFirstOpenContext::Initialize(const UserReadGuard&) {
    if (!_autoStartDenied) _queries = AutoOpenQueries::First();
}

void AutoFirstOpenContext::Subscribe(const UserReadGuard&) {
    Subscriber.Enable(AppViewModel::Forms()->OnFormStateChanged());
    for (const auto& popups : {AppViewModel::Popups(), AppViewModel::Alerts(), AppViewModel::ModalPopups()})
        Subscriber.Enable(popups->PopupChanged());
}

/// Opens the next news, reward or offer that the player should see after the start.
void AutoFirstOpenContext::Refresh(const UserReadGuard& user) {
    if (_autoStartDenied || IsConditionsSatisfied() || IsAnythingOpen() || !AutoOpenQueries::IsAllowed(user)) return;
    const auto opened = _queries.OpenNext(user);
    const auto settings = Features()->PromotionOffers->AutoOpen;
    const bool counts =
        !settings || !settings->InstantOpenPriorityType ||
        !settings->InstantOpenPriorityType.Contains(static_cast<int32_t>(opened.value_or(AutoOpenItemType::News)));
    if (opened && counts) ++_openedCount;
}

void PromotionPackDelayedActionsContext::Initialize(const UserReadGuard& user) {
    _queries = AutoOpenQueries::Delayed();
    _executionTime =
        user.Normalization().Time() + TimeSpan::FromMinutes(Features()->PromotionOffers->SignInDelayMinutes);
}

void PromotionPackDelayedActionsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Promotions().OnChanged);
    Subscriber.Enable(AppViewModel::Forms()->OnFormStateChanged());
    if (!_isDue) Subscriber.EnableOnNormalized(user);
}

void PromotionPackDelayedActionsContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (user.Normalization().Time() < _executionTime) return;
    Subscriber.DisableOnNormalized();
    _isDue = true;
    if (user.Experience().Level() <= 1 || !AutoOpenQueries::IsAllowed(user)) _queries.Clear();
}

/// In the next frame, when what others open now is there.
void PromotionPackDelayedActionsContext::Refresh(const UserReadGuard& user) {
    if (AutoOpenQueries::FindTrigger(user))
        AppViewModel::CallOnNextFrame({this, &PromotionPackDelayedActionsContext::TryOpenTrigger},
                                      "PromotionPackDelayedActions");
}

void PromotionPackDelayedActionsContext::TryOpenTrigger() {
    const auto scene = MainSceneManager::Scene();
    if (!AppModel::IsActive() || !scene || !scene->AutoFirstOpening->IsConditionsSatisfied() || IsAnythingOpen())
        return;
    if (AutoOpenQueries::OpenTriggerSync()) _queries.Clear();  // one offer is enough
}

void PromotionPackDelayedActionsContext::OnEnabled() { AppViewModel::Forms()->OnFormClosed().Subscribe(_onFormClosed); }
void PromotionPackDelayedActionsContext::OnDisabled() {
    AppViewModel::Forms()->OnFormClosed().Unsubscribe(_onFormClosed);
}

/// Opens a waiting offer after the player has closed one of certain screens.
void PromotionPackDelayedActionsContext::OnFormClosed(FormType type) {
    using enum FormType;
    // Offers open only after these screens, because they may be useful there.
    static constexpr FormType After[] = {ViralityForm,    GemsForm,     BuildingInfoForm, RadarForm,
                                         DailyQuestsForm, HospitalForm, VipStatusForm,    RatingsForm,
                                         BlackMarketForm, SettingsForm};
    if (!_isDue || _queries.IsEmpty() || std::ranges::find(After, type) == std::end(After) || !AppModel::IsActive())
        return;
    // Don't open an offer if the windows that open after the start may follow now.
    const auto scene = MainSceneManager::Scene();
    if (scene && !scene->AutoFirstOpening->IsInProgress(AppModel::ReadUserOrUseCurrent()))
        AppViewModel::CallOnNextFrame({this, &PromotionPackDelayedActionsContext::TryOpen},
                                      "PromotionPackDelayedActions");
}

void PromotionPackDelayedActionsContext::TryOpen() {
    if (!AppModel::IsActive() || IsAnythingOpen()) return;
    _queries.OpenNext(AppModel::ReadUserOrUseCurrent());
    _queries.Clear();
}

void ServiceMessageDelayedActionsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Messages().OnServiceMessagesAdded);
    if (!_reminders.empty()) Subscriber.EnableOnNormalized(user);
}

/// Plans when to show the messages about maintenance: now, and 30 and 5 minutes before it.
void ServiceMessageDelayedActionsContext::AddServiceMessages(const UserReadGuard& user) {
    const auto& messages = user.Messages().ServiceMessages();
    const auto now = user.Normalization().Time();
    if (messages.IsNullOrEmpty()) return;
    for (const auto& message : messages) {
        if (!message || !message->ActiveTo || message->Type != GlobalMessageType::ServiceMessage ||
            message->Id <= _lastMessageId)
            continue;
        _lastMessageId = message->Id;
        _reminders.push_back({now, message});
        for (const int32_t minutes : {30, 5})
            if (const auto at = message->ActiveTo->AddMinutes(-minutes); at >= now) _reminders.push_back({at, message});
    }
}

/// Shows the service messages whose time has come.
void ServiceMessageDelayedActionsContext::Refresh(const UserReadGuard& user) {
    AddServiceMessages(user);
    const bool isAllowed = AutoOpenQueries::IsAllowed(user);
    std::erase_if(_reminders, [&, now = user.Normalization().Time()](const Reminder& reminder) {
        if (reminder.At > now) return false;
        if (isAllowed)
            PopupQueue::Instance().EnqueueOverForms(PopupType::ServiceMessagePopup, PopupQueueLayerId::Popups,
                                                    New<ServiceMessageState>(reminder.Message));
        return true;
    });
    if (_reminders.empty())
        Subscriber.DisableOnNormalized();
    else
        Subscriber.EnableOnNormalized(user);
}

void AutoReportOpeningContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Messages().OnMessagesAdded);
}

/// Returns true if the player started the battle, or if it was fought at the player's place. The first attack on the
/// player is staged, and a quest leads to its report. Reports about monsters contain nothing more than their row in the
/// mail.
static bool IsOwnBattle(const Message& report) {
    const auto& battle = report.Body->BattleResult;
    if (report.Body->TypeId != MessageTypeId::BattleResult || !battle || battle->MonsterResult ||
        battle->AttackerUserId == -AppModel::UserId())
        return false;
    const auto order = battle->AttackerTroopsOrder;
    if (order != TroopsOrderId::Attack && order != TroopsOrderId::Robbery && order != TroopsOrderId::Occupation &&
        order != TroopsOrderId::MissileStrike)
        return false;
    return battle->SectorUserId < 0 || battle->AttackerUserId == AppModel::UserId() ||
           battle->DefenderUserId == AppModel::UserId();
}

/// Opens the newest report of the player's own battles, to show beginners that there are reports.
void AutoReportOpeningContext::Refresh(const UserReadGuard& user) {
    const bool isFirstRefresh = std::exchange(_isFirstRefresh, false);
    if (isFirstRefresh || user.Experience().Level() > LastLevelOfReports) return;
    const auto messages = user.Messages().Repository().Messages();
    const auto newest = std::max_element(messages.begin(), messages.end(),
                                         [](const auto& a, const auto& b) { return a->Body->Time < b->Body->Time; });
    if (newest == messages.end() || !(*newest)->HasBattleResultData() || (*newest)->Header->IsRead ||
        !IsOwnBattle(**newest))
        return;
    // If the player is busy, a notification about the report is enough.
    auto& queue = PopupQueue::Instance();
    if (queue.IsPlayerBusy()) return;
    _newest = (*newest)->Header->Id;
    queue.Enqueue(FormType::BattleResultForm, New<BattleResultState>(_newest),
                  [self = Ref(this), id = _newest] {
                      const auto report = AppModel::ReadUserOrUseCurrent().Messages().Repository().GetMessage(id);
                      return self->_newest == id && report && !report->Header->IsRead;
                  });
}

}
