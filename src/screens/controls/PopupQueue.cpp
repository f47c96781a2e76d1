#include "screens/controls/PopupQueue.h"

#include <algorithm>

#include "core/AppModel.h"
#include "core/Guarded.h"
#include "core/Locator.h"
#include "engine/input/TapGuard.h"
#include "screens/notifications/NotificationsContext.h"
#include "screens/scene/MainSceneContext.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/Localized.h"
#include "system/Clock.h"
#include "system/System.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/IsPopupOpen.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static constinit Logger Log("PopupQueue");

static constexpr PopupQueueLayerId Layers[] = {PopupQueueLayerId::Popups, PopupQueueLayerId::ModalPopups,
                                               PopupQueueLayerId::Alerts};

void PopupQueue::Subscribe() {
    _subscriber.Subscribe<GlobalEventAppModelStop>("PopupQueue", [this](const auto&) { Clear(); });
    // Change `_isAssistantSpeaking` at once. Otherwise, a popup could still open when the assistant begins to speak.
    _subscriber.SubscribeSync<GlobalEventWizardActiveStatus>("PopupQueue.Assistant", [this](const auto& status) {
        _isAssistantSpeaking = status.IsActive;
        OpenNextSoon();
    });
}

PopupQueue& PopupQueue::Instance() { return *Service<PopupQueue>(); }

Ref<IPopupManager> PopupQueue::ManagerOf(PopupQueueLayerId layer) {
    switch (layer) {
    case PopupQueueLayerId::Popups: return AppViewModel::Popups();
    case PopupQueueLayerId::ModalPopups: return AppViewModel::ModalPopups();
    default: return AppViewModel::Alerts();
    }
}

void PopupQueue::Add(Entry entry) {
    const auto place = std::find_if(_waiting.begin(), _waiting.end(), [&](const Entry& other) {
        return other.Priority() >= entry.Priority();
    });
    _waiting.insert(place, std::move(entry));
    Listen(/*isListening=*/true);
    OpenNextSoon();
}

void PopupQueue::Enqueue(const ToOpen<PopupType>& popup, PopupQueueLayerId layer, Func<bool()> isDue,
                         Action<bool> onTurn) {
    Add({.popup = popup, .layer = layer, .isDue = std::move(isDue), .onTurn = std::move(onTurn)});
}
void PopupQueue::Enqueue(const ToOpen<FormType>& screen, Func<bool()> isDue) {
    Add({.form = screen, .isDue = std::move(isDue)});
}
void PopupQueue::EnqueueOverForms(const ToOpen<PopupType>& popup, PopupQueueLayerId layer) {
    Add({.popup = popup, .layer = layer, .isOverForms = true});
}
void PopupQueue::EnqueueOverForms(const ToOpen<FormType>& screen, Func<bool()> isDue) {
    Add({.form = screen, .isOverForms = true, .isDue = std::move(isDue)});
}

static bool IsScreenOrToolOpen() {
    const auto scene = MainSceneManager::Scene();
    return AppViewModel::Forms()->CurrentForm() || (scene && scene->IsToolOpen());
}

/// Tabs of the action panel don't count. Popups and screens from this queue don't count either, except reports.
bool PopupQueue::IsPlayerBusy() const {
    const auto scene = MainSceneManager::Scene();
    const bool isMapToolOpen = scene && scene->MapActive() && scene->GlobalMap->IsToolOpen();
    const auto form = AppViewModel::Forms()->CurrentForm();
    return (form && form != _openedForm) || isMapToolOpen || (!_current && IsPopupOpen());
}

void PopupQueue::Withdraw(PopupType type, const Func<bool(const Object&)>& isReplaced) {
    std::erase_if(_waiting, [&](const Entry& entry) {
        return entry.popup && entry.popup->Type == type && isReplaced(*entry.popup->State);
    });
}

void PopupQueue::AddFirst(Entry entry) {
    entry.isFollowUp = true;
    _waiting.push_back(std::move(entry));
    Listen(/*isListening=*/true);
    OpenNextSoon();
}

void PopupQueue::FollowUp(const ToOpen<PopupType>& popup, PopupQueueLayerId layer) {
    AddFirst({.popup = popup, .layer = layer});
}
void PopupQueue::FollowUp(const ToOpen<FormType>& screen, Func<bool()> isDue) {
    AddFirst({.form = screen, .isDue = std::move(isDue)});
}

void PopupQueue::LetWatch() { _watchedUntil = System::Clock().Elapsed() + TimeSpan::FromSeconds(2); }

void PopupQueue::OpenNextSoon() {
    if (_isOpeningSoon) return;
    _isOpeningSoon = true;
    AppViewModel::CallOnNextFrame({this, &PopupQueue::OpenNext}, "PopupQueue");
}

/// Opens the next popup or screen of the queue if no popup is open and the tutorial's assistant isn't speaking. While
/// the player uses a screen, only popups that may open over screens (`isOverForms`) are possible.
void PopupQueue::OpenNext() {
    _isOpeningSoon = false;
    const auto earlierWaitStart = std::exchange(_waitsForBannersSince, std::nullopt);
    // `Open` skips an entry that isn't needed any more. So continue until an entry has opened a popup.
    while (!_current && !_waiting.empty() && !_isAssistantSpeaking && !IsPopupOpen()) {
        const bool isScreenOpen = IsScreenOrToolOpen();
        const auto now = System::Clock().Elapsed();
        const bool isWatching = now < _watchedUntil;
        const bool isReading = AppViewModel::Notifications()->OpenedPopupType().has_value();
        const auto waitStart = earlierWaitStart.value_or(now);
        // Each banner disappears within ten seconds. Don't wait longer, because many banners can follow one another.
        const bool mustWait = isWatching || (isReading && now - waitStart < TimeSpan::FromSeconds(10));
        // When the player has just closed something, all taps are ignored for a moment. What opens at this moment can't
        // take a tap that was meant for the base.
        const bool hasJustClosed = TapGuard::IgnoresAll(), hasPaused = TapGuard::HasPlayerPaused();
        // An explanation is above everything, so it would cover the popup. It stays open while the player reads it.
        const bool isExplaining = AppViewModel::ErrorAlerts()->IsOpened(PopupType::ItemDescriptionPopup);
        // The list is sorted so that the last entry opens first.
        const auto next = std::find_if(_waiting.rbegin(), _waiting.rend(), [=](const Entry& entry) {
            // A popup over a screen often shows the result of the player's last tap, so it doesn't wait.
            if (entry.isOverForms && entry.popup) return true;
            if (isExplaining || (isScreenOpen && !entry.isOverForms)) return false;
            return hasJustClosed || (hasPaused && (entry.isOverForms || entry.isFollowUp || !mustWait));
        });
        if (next == _waiting.rend()) {
            if (!isScreenOpen && hasPaused) _waitsForBannersSince = waitStart;
            return OpenNextSoon();  // look again in each frame
        }
        const auto entry = std::move(*next);
        _waiting.erase(std::next(next).base());  // converts the reverse iterator to the same entry
        Guarded(Log, "Failed to open what comes by itself", [&] { Open(entry); });
    }
    if (!_current && _waiting.empty()) Listen(/*isListening=*/false);
}

/// Opens the popup or the screen (`form`) of this entry. If `isDue` returns false, the entry isn't needed any more, so
/// nothing opens. For popups, calls `onTurn` with true if the popup has opened, and with false if it wasn't needed.
void PopupQueue::Open(const Entry& entry) {
    if (entry.isDue && !entry.isDue()) return entry.onTurn.SafeInvoke(/*hasOpened=*/false);
    TapGuard::OnScreenChange(TapGuard::Change::Unasked);  // ignores taps that were meant for the content below
    if (entry.form) {
        AppViewModel::Forms()->OpenSync(*entry.form);
        // An open report makes the player busy, so the next report only shows a notification.
        if (entry.form->Type != FormType::BattleResultForm) _openedForm = AppViewModel::Forms()->CurrentForm();
        return;
    }
    _current = entry;  // the next entry waits until this popup closes
    try {
        ManagerOf(entry.layer)->OpenSync(*entry.popup);
    } catch (...) {
        _current.reset();
        throw;
    }
    entry.onTurn.SafeInvoke(/*hasOpened=*/true);
}

/// Opens the next entry after a popup has closed. The closed popup may have been opened by this queue or by other code.
void PopupQueue::OnPopupChanged(Link<IPopupState> popup) {
    if (popup && popup->IsOpened()) return;
    if (_current) {
        // `popup` is null if the popup manager has discarded popups that still had to wait behind a modal popup. The
        // current popup may be one of them, so check whether it is open.
        const bool isCurrentClosed = popup ? popup->Type() == _current->popup->Type
                                           : !ManagerOf(_current->layer)->IsOpened(_current->popup->Type);
        if (isCurrentClosed) _current.reset();
    }
    OpenNextSoon();
}

void PopupQueue::Clear() {
    _waiting.clear();
    _current.reset();
    _isAssistantSpeaking = false;
    Listen(/*isListening=*/false);
}

/// Starts or stops waiting for screens and popups to close. The queue only listens while it has entries.
void PopupQueue::Listen(bool isListening) {
    if (_isListening == isListening) return;
    _isListening = isListening;
    const auto change = [isListening](const auto& event, const auto& handler) {
        if (isListening)
            event.Subscribe(handler);
        else
            event.Unsubscribe(handler);
    };
    change(AppViewModel::Forms()->OnFormClosed(), _onFormClosed);
    for (const auto layer : Layers) change(ManagerOf(layer)->PopupChanged(), _onPopupChanged);
}

void AlertSequence::Process(size_t from) {
    for (; from < _alerts.size(); ++from)
        if (_alerts[from].CheckIsShowAlert())
            return Ask(Warning(Localized(_alerts[from].AlertMessage)),
                       [self = Ref(this), from] { self->Process(from + 1); });
    _finalAction();
}

}
