#include "screens/scene/AutoOpenContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/MainThread.h"
#include "engine/input/TapGuard.h"
#include "model/army/BattleResult.h"
#include "model/army/TroopsOrderId.h"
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
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "screens/controls/PopupQueue.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/MailStates.h"
#include "screens/forms/NoticeStates.h"
#include "screens/scene/MainSceneManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/IsPopupOpen.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AutoFirstOpenContext, RefreshableContext)
VANTREL_TYPE(PromotionPackDelayedActionsContext, RefreshableContext)
VANTREL_TYPE(ServiceMessageDelayedActionsContext, RefreshableContext)
VANTREL_TYPE(AutoReportOpeningContext, RefreshableContext)

static constexpr int32_t LastLevelWithAutomaticReports = 20;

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

/// Opens the next news, reward or offer that the player should see after the start of the game, if no other screen is
/// open. Called again each time a screen or popup closes.
void AutoFirstOpenContext::Refresh(const UserReadGuard& user) {
    const bool isScreenReserved = _autoStartDenied;  // for a tutorial, or for a link from outside the game
    // `IsConditionsSatisfied` returns true if enough popups have opened automatically, or if none are left.
    if (isScreenReserved || IsConditionsSatisfied() || IsAnythingOpen() || !AutoOpenQueries::IsAllowed(user))
        return;
    const auto opened = _queries.OpenNext(user);
    if (!opened) return;
    // Only a few popups may open by themselves. The server can exempt some types from this limit.
    const auto settings = Features()->PromotionOffers->AutoOpen;
    const bool isExempt = settings && settings->InstantOpenPriorityType &&
                          settings->InstantOpenPriorityType.Contains(static_cast<int32_t>(*opened));
    if (!isExempt) ++_openedCount;
}

void PromotionPackDelayedActionsContext::Initialize(const UserReadGuard& user) {
    _queries = AutoOpenQueries::Delayed();
    _executionTime =
        user.Normalization().Time() + TimeSpan::FromMinutes(Features()->PromotionOffers->SignInDelayMinutes);
}

void PromotionPackDelayedActionsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Promotions().OnChanged);
    Subscriber.Enable(AppViewModel::Forms()->OnFormStateChanged());
    if (!_isDelayOver) Subscriber.EnableOnNormalized(user);
}

/// Some offers are delayed: they don't open in the first minutes after the start of the game. When these minutes are
/// over, allows one of them to open as soon as the player closes a screen. Players who are still in the tutorial or at
/// the first level then get no delayed offers in this session.
void PromotionPackDelayedActionsContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (user.Normalization().Time() < _executionTime) return;
    Subscriber.DisableOnNormalized();
    _isDelayOver = true;
    if (user.Experience().Level() <= 1 || !AutoOpenQueries::IsAllowed(user)) _queries.Clear();
}

/// Opens an offer that was triggered by something the player did. Waits until the next frame, because the same action
/// may open another popup now, and the offer must not cover it.
void PromotionPackDelayedActionsContext::Refresh(const UserReadGuard& user) {
    if (AutoOpenQueries::FindTrigger(user))
        AppViewModel::CallOnNextFrame({this, &PromotionPackDelayedActionsContext::TryOpenTrigger},
                                      "PromotionPackDelayedActions");
}

/// Opens an offer that was triggered by something the player did, unless something else is open or will soon open by
/// itself. Waits until the player pauses.
void PromotionPackDelayedActionsContext::TryOpenTrigger() {
    const auto scene = MainSceneManager::Scene();
    if (!AppModel::IsActive() || !scene || !scene->AutoFirstOpening->IsConditionsSatisfied() || IsAnythingOpen() ||
        PopupQueue::Instance().IsAnythingWaiting())
        return;
    if (!TapGuard::HasPlayerPaused()) return MarkAsDirty();  // tries again in the next frame
    if (AutoOpenQueries::OpenTriggerSync()) _queries.Clear();  // one offer in a session is enough
}

void PromotionPackDelayedActionsContext::OnEnabled() { AppViewModel::Forms()->OnFormClosed().Subscribe(_onFormClosed); }
void PromotionPackDelayedActionsContext::OnDisabled() {
    AppViewModel::Forms()->OnFormClosed().Unsubscribe(_onFormClosed);
}

/// Opens a delayed offer if the player has closed one of `ScreensBeforeOffers`, for example the black market.
void PromotionPackDelayedActionsContext::OnFormClosed(FormType type) {
    using enum FormType;
    static constexpr FormType ScreensBeforeOffers[] = {ViralityForm,    GemsForm,     BuildingInfoForm, RadarForm,
                                                       DailyQuestsForm, HospitalForm, VipStatusForm,    RatingsForm,
                                                       BlackMarketForm, SettingsForm};
    const bool canOfferFollow =
        std::ranges::find(ScreensBeforeOffers, type) != std::end(ScreensBeforeOffers);
    if (!_isDelayOver || _queries.IsEmpty() || !canOfferFollow || !AppModel::IsActive())
        return;
    // The popups for the start of the game come first. Don't open an offer while some of them still wait.
    const auto scene = MainSceneManager::Scene();
    if (scene && !scene->AutoFirstOpening->IsInProgress(AppModel::ReadUser()))
        AppViewModel::CallOnNextFrame({this, &PromotionPackDelayedActionsContext::TryOpen},
                                      "PromotionPackDelayedActions");
}

/// Opens the first delayed offer that suits the player, and drops the others: one offer in a session is enough. Waits
/// until the player pauses. Opens nothing if the player opens something else before that.
void PromotionPackDelayedActionsContext::TryOpen() {
    if (!AppModel::IsActive() || IsAnythingOpen() || PopupQueue::Instance().IsAnythingWaiting()) return;
    if (!TapGuard::HasPlayerPaused())
        return AppViewModel::CallOnNextFrame({this, &PromotionPackDelayedActionsContext::TryOpen},
                                             "PromotionPackDelayedActions");
    _queries.OpenNext(AppModel::ReadUser());
    _queries.Clear();
}

void ServiceMessageDelayedActionsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Messages().OnServiceMessagesAdded);
    if (!_reminders.empty()) Subscriber.EnableOnNormalized(user);
}

/// Plans when to show new messages about maintenance: now, and 30 and 5 minutes before the maintenance starts.
void ServiceMessageDelayedActionsContext::AddServiceMessages(const UserReadGuard& user) {
    const auto& messages = user.Messages().ServiceMessages();
    const auto now = user.Normalization().Time();
    if (messages.IsNullOrEmpty()) return;
    for (const auto& message : messages) {
        if (!message || !message->ActiveTo || message->Type != GlobalMessageType::ServiceMessage) continue;
        const bool isKnown = message->Id <= _lastMessageId;  // newer messages have higher ids
        if (isKnown) continue;
        _lastMessageId = message->Id;
        _reminders.push_back({now, message});
        const auto maintenanceStart = *message->ActiveTo;
        for (const int32_t minutesBefore : {30, 5}) {
            const auto at = maintenanceStart.AddMinutes(-minutesBefore);
            if (at >= now) _reminders.push_back({at, message});
        }
    }
}

/// Shows the reminders of maintenance that are due, and removes them. During the tutorial, removes them without showing
/// them.
void ServiceMessageDelayedActionsContext::Refresh(const UserReadGuard& user) {
    AddServiceMessages(user);
    const bool isAllowed = AutoOpenQueries::IsAllowed(user);
    std::erase_if(_reminders, [&, now = user.Normalization().Time()](const Reminder& reminder) {
        if (reminder.At > now) return false;
        if (isAllowed)
            PopupQueue::Instance().EnqueueOverForms(New<ServiceMessageState>(reminder.Message),
                                                    PopupQueueLayerId::Popups);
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

/// Returns true if a new player should see this battle report at once: the player was the attacker or the defender, or
/// the battle was fought at a mine, a tower or a city. Scouting and support don't count.
static bool IsInterestingBattle(const Message& report) {
    const auto& battle = report.Body->BattleResult;
    if (report.Body->TypeId != MessageTypeId::BattleResult || !battle) return false;
    // The mail already shows everything about a fight with a monster, so its report needn't open.
    if (battle->MonsterResult) return false;
    // The first attack on the player is staged, and its attacker has this special id. A quest leads the player to the
    // report, so the report needn't open automatically.
    const int64_t stagedAttackerId = -AppModel::UserId();
    if (battle->AttackerUserId == stagedAttackerId) return false;
    const auto order = battle->AttackerTroopsOrder;
    if (order != TroopsOrderId::Attack && order != TroopsOrderId::Robbery && order != TroopsOrderId::Occupation &&
        order != TroopsOrderId::MissileStrike)
        return false;
    const bool isAtLocation = battle->SectorUserId < 0;  // otherwise this is the owner of the attacked base
    return isAtLocation || battle->AttackerUserId == AppModel::UserId() ||
           battle->DefenderUserId == AppModel::UserId();
}

/// Returns true if the player looks at the list of marches in the command centre. This list opens when the player has
/// sent troops from a screen, for example from a quest.
static bool IsWatchingMarches() {
    const auto form = AppViewModel::Forms()->CurrentForm();
    const auto commandCenter = form ? form->CurrentContextState().As<CommandCenterState>() : nullptr;
    return commandCenter && commandCenter->TabToOpen == CommandCenterTab::MovingUnits && !IsPopupOpen();
}

/// Opens the newest message if it is an unread report about a beginner's battle. This shows beginners that there are
/// reports. If another report arrives before the screen opens, only the newer one opens. If the player looks at the
/// map, waits a moment, so that the player can see how the target of the attack falls.
void AutoReportOpeningContext::Refresh(const UserReadGuard& user) {
    const bool isFirstRefresh = std::exchange(_isFirstRefresh, false);
    // Don't open reports from before the start of the game. A new letter also causes a refresh, so the time of the
    // newest report is checked below.
    if (isFirstRefresh || user.Experience().Level() > LastLevelWithAutomaticReports) return;
    const auto messages = user.Messages().Repository().Messages();
    const auto newest = std::max_element(messages.begin(), messages.end(),
                                         [](const auto& a, const auto& b) { return a->Body->Time < b->Body->Time; });
    if (newest == messages.end() || !(*newest)->HasBattleResultData() || (*newest)->Header->IsRead ||
        (*newest)->Body->Time < user.Stats().LastSignInTime() || !IsInterestingBattle(**newest))
        return;
    const int64_t id = (*newest)->Header->Id;
    IsOpeningSoon.Set(true);
    const bool isMapVisible = MainSceneManager::Scene()->MapActive() && !AppViewModel::Forms()->CurrentForm();
    if (!isMapVisible) return OpenReport(id);
    constexpr int64_t FallMilliseconds = 1200;
    _delay = CommonTimerCreator::Create(
        [context = Weak(this), id] {
            MainThread::Enqueue("AutoReportOpening", [context, id] {
                if (const auto self = context.Lock(); self && self->Enabled()) self->OpenReport(id);
            });
        },
        FallMilliseconds);
}

void AutoReportOpeningContext::OnDisabled() {
    _delay = nullptr;
    IsOpeningSoon.Set(false);
}

void AutoReportOpeningContext::OpenReport(int64_t id) {
    // The queue opens the report in the next frame, or keeps it until the player pauses or closes something.
    AppViewModel::CallOnNextFrame([self = Ref(this)] { self->IsOpeningSoon.Set(false); }, "AutoReportOpening");
    // If the player is busy, a notification about the report is enough.
    auto& queue = PopupQueue::Instance();
    const bool isWatching = IsWatchingMarches();
    if (queue.IsPlayerBusy() && !isWatching) return;
    _newestReportId = id;
    const auto state = New<BattleResultState>(id);
    const Func<bool()> isDue = [self = Ref(this), id] {
        const auto report = AppModel::ReadUser().Messages().Repository().GetMessage(id);
        return self->_newestReportId == id && report && !report->Header->IsRead;
    };
    if (isWatching)
        queue.EnqueueOverForms(state, [isDue] {
            // If the player has closed the list of marches in the meantime, the report still opens, unless another
            // screen is open.
            return (IsWatchingMarches() || !AppViewModel::Forms()->CurrentForm()) && isDue();
        });
    else
        queue.FollowUp(state, isDue);
}

}
