#include "screens/notifications/NotificationsContext.h"

#include <algorithm>
#include <array>

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Guarded.h"
#include "core/Locator.h"
#include "model/army/BattleResult.h"
#include "model/army/TroopsOrderId.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/BaseNotification.h"
#include "model/messages/GetMessagesCommands.h"
#include "model/messages/Message.h"
#include "model/messages/MessageNotifications.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "screens/controls/PopupQueue.h"
#include "screens/mail/MailHelper.h"
#include "screens/scene/MainSceneContext.h"
#include "screens/scene/MainSceneManager.h"
#include "system/Clock.h"
#include "system/System.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/IsPopupOpen.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static constinit Logger Log("NotificationsContext");

VANTREL_TYPE(NotificationsContext, RefreshableContext)

/// Returns the managers of popups that would hide a banner. While such a popup is open, no notification is shown.
static std::array<Ref<IPopupManager>, 3> PopupsAbove() {
    return {AppViewModel::Popups(), AppViewModel::ModalPopups(), AppViewModel::Alerts()};
}

/// Returns true if the report is about an attack on the player. In reports about towers, the tower itself is the
/// defender, so these also count. Reports about an ally don't count.
static bool IsAttackOnPlayer(const UserReadGuard& user, const Message& message) {
    const auto& battle = message.Body->BattleResult;
    if (!battle || battle->AttackerTroopsOrder == TroopsOrderId::Intelligence) return false;
    if (battle->DefenderUserId == user.Id()) return true;
    const bool isInBase = battle->SectorUserId >= 0;  // towers, cities and mines have negative ids
    return !isInBase && !message.Header->RefUserId && !MailHelper::IsAttacker(*battle, user.Id());
}

/// Returns true if the report is about an attack that the player has started or supported.
static bool IsOwnAttack(const UserReadGuard& user, const Message& message) {
    const auto& battle = message.Body->BattleResult;
    if (!battle || !MailHelper::IsAttacker(*battle, user.Id())) return false;
    const auto order = battle->AttackerTroopsOrder;
    return order == TroopsOrderId::Attack || order == TroopsOrderId::Robbery || order == TroopsOrderId::Occupation;
}

/// Loads the battle reports, because some servers don't send them with the player's state. Then announces the battles
/// that happened while the game was closed.
void NotificationsContext::Initialize(const UserReadGuard&) {
    New<GetNewestMessagesCmd>(List{AdviserTypeId::Vantrel})
        ->DisableErrorPopup()
        ->IfOk({this, &NotificationsContext::AddEarlierBattles})
        ->Execute();
}

/// Informs the player about battles whose reports are still unread: attacks on the player, and attacks that the player
/// has started or supported. Skips reports from before the previous sign-in, because otherwise each start of the game
/// would look like a new attack. If several banners have the same text, only one of them is shown.
void NotificationsContext::AddEarlierBattles() {
    if (!AppModel::IsActive()) return;  // the session has ended in the meantime
    const auto user = AppModel::ReadUser();
    const auto lastVisit = user.Stats().LastSignInTimePrev().value_or(DateTime());
    for (const auto& message : user.Messages().Repository().Messages())
        if (!message->Header->IsRead && message->Body->Time > lastVisit &&
            (IsAttackOnPlayer(user, *message) || IsOwnAttack(user, *message)))
            _banners.Waiting.push_back(New<BattleMessageNotification>(UserRef(user, message)));
    MarkAsDirty();
}

/// Calls `Refresh` when there is a new notification, and when the player has opened or closed something. A waiting
/// notification may then be shown.
void NotificationsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Notifications().NotificationAdded);
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(AppViewModel::Forms()->OnFormStateChanged());
    Subscriber.Enable(AppViewModel::Notifications()->PopupChanged());
    for (const auto& popups : PopupsAbove()) Subscriber.Enable(popups->PopupChanged());
    // The tutorial's assistant is called wizard. Notifications wait while it speaks.
    _events.Subscribe<GlobalEventWizardActiveStatus>("NotificationStateManager.GlobalEventWizardActiveStatus",
        [this](const GlobalEventWizardActiveStatus& status) {
            _isWizardActive = status.IsActive;
            MarkAsDirty();
        });
}

void NotificationsContext::OnDisabled() { _events.Unsubscribe(); }

/// Describes what the player is doing, because some notifications wait until they don't disturb the player.
NotificationScreen NotificationsContext::GetScreen(const UserReadGuard& user) const {
    const auto form = AppViewModel::Forms()->CurrentForm();
    const auto scene = Service<MainSceneManager>()->TryGetContext(nullptr);
    return {.OpenedForm = form ? std::optional(form->Type()) : std::nullopt,
            .IsSectorActive = scene && scene->SectorActive(),
            .IsBusy = _isWizardActive || (scene && scene->AutoFirstOpening->IsInProgress(user))};
}

/// Adds new notifications to the queues for banners and popups, and shows the next one of each queue. If the player has
/// just opened a screen or a popup, hides the banner instead, so that the player can first look at what has opened.
void NotificationsContext::Refresh(const UserReadGuard& user) {
    while (const auto notification = AppModel::EditUser().Notifications().Dequeue()) {
        const auto kind = NotificationKind::Of(*notification);
        if (!kind) continue;
        (kind->IsBanner() ? _banners : _popups).Waiting.push_back(notification);
        // Something has just happened, and it may also have brought a new level. The popup about the level must not
        // cover it.
        if (kind->IsBanner()) PopupQueue::Instance().LetWatch();
    }
    for (const auto& danger : _dangers.FindNew(user)) _banners.Waiting.push_back(danger);

    const auto screen = GetScreen(user);
    const bool hasSeenScreen = HasSeenScreen(screen);
    const bool isPopupOpen = IsPopupOpen();
    if (hasSeenScreen && !isPopupOpen)
        ShowNext(user, _banners, screen);
    else if (_banners.IsBusy)
        HideBanner(_banners);
    if (!isPopupOpen) ShowNext(user, _popups, screen);
}

bool NotificationsContext::HasSeenScreen(const NotificationScreen& screen) {
    static const TimeSpan TimeToRecognize = TimeSpan::FromMilliseconds(1500);
    const auto now = System::Clock().Elapsed();
    if (_form != screen.OpenedForm) _formOpenedAt = now;
    _form = screen.OpenedForm;
    return !_form || now - _formOpenedAt >= TimeToRecognize;
}

/// Closes the banner, because the player has opened something. If the player had too little time to read the banner,
/// puts it back at the start of the queue, so that it is shown again later.
void NotificationsContext::HideBanner(Queue& queue) {
    const auto banner = queue.Shown;
    queue.Shown = nullptr;
    if (!banner) return;
    AppViewModel::Notifications()->Close(PopupType::TopNotificationPopup);
    if (System::Clock().Elapsed() >= queue.ReadAt) return;
    queue.Waiting.insert(queue.Waiting.begin(), banner);
    queue.History.ForgetLast();
}

/// Makes a queue wait while its notification is visible. The queue continues after a call of `End`, or when this object
/// is destroyed because the notification couldn't be shown.
class NotificationTurn : public Object {
public:
    /// Sets `isBusy`, so that the queue waits. `End` resets it.
    NotificationTurn(NotificationsContext& context, bool& isBusy) : _context(&context), _isBusy(isBusy) {
        isBusy = true;
    }
    ~NotificationTurn() override { End(); }

    /// Lets the queue show its next notification. Further calls do nothing.
    void End() {
        const auto context = std::exchange(_context, nullptr).Lock();
        if (!context) return;
        _isBusy = false;
        context->MarkAsDirty();
    }

private:
    Weak<NotificationsContext> _context;
    bool& _isBusy;  // belongs to the context
};

/// Removes waiting notifications that say the same as `shown`. For example, a player who returns after some days may
/// have 20 notifications about caravans.
static void RemoveRepetitions(const UserReadGuard& user, const NotificationKind& kind,
                              const Ref<BaseNotification>& shown, std::vector<Ref<BaseNotification>>& waiting) {
    std::erase_if(waiting, [&](const Ref<BaseNotification>& other) {
        bool isSame = false;
        Guarded(Log, "Failed to compare notices", [&] { isSame = kind.HasSameContent(user, *shown, *other); });
        return isSame;
    });
}

/// Shows the next notification of a queue that fits the current screen, unless one is already visible. Removes
/// notifications that are out of date or won't be shown any more. Those that must wait stay in the queue.
void NotificationsContext::ShowNext(const UserReadGuard& user, Queue& queue, const NotificationScreen& screen) {
    for (size_t i = 0; i < queue.Waiting.size() && !queue.IsBusy;) {
        const auto notification = queue.Waiting[i];
        const auto& kind = *NotificationKind::Of(*notification);
        // If `GetDisplayState` throws, `state` stays `Never`. So this notification is never shown, and the queue
        // continues with the others.
        auto state = NotificationDisplayState::Never;
        Guarded(Log, "Failed to decide on a notice", [&] {
            state = kind.GetDisplayState(user, notification, queue.History, screen);
        });
        if (state == NotificationDisplayState::Later) {
            ++i;
            continue;
        }
        queue.Waiting.erase(queue.Waiting.begin() + static_cast<ptrdiff_t>(i));
        if (state == NotificationDisplayState::Never) continue;
        // The queue is busy until the view calls End(), or until the view is destroyed.
        Guarded(Log, "Failed to show a notice", [&] {
            const auto turn = New<NotificationTurn>(*this, queue.IsBusy);
            if (!kind.OpenView(user, notification, [turn] { turn->End(); })) turn->End();
        });
        // If nothing was opened, or if the next notification needn't wait for this one, continue with the next one.
        if (!queue.IsBusy) continue;
        queue.History.Add(user, notification);
        queue.Shown = notification;
        // A banner counts as read after half of its reading time. After the whole time, it disappears by itself. If
        // only the whole time counted, each interrupted banner would appear again.
        const float readingTime = std::max(1.5f, kind.ReadingTime(user, *notification) / 2);
        queue.ReadAt = System::Clock().Elapsed() + TimeSpan::FromSeconds(readingTime);
        RemoveRepetitions(user, kind, notification, queue.Waiting);
    }
}

}
