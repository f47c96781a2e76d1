#pragma once

#include <initializer_list>
#include <limits>
#include <vector>

#include "base/Action.h"
#include "base/TimeSpan.h"
#include "core/EventSubscriber.h"
#include "core/Locator.h"
#include "engine/nodes/Link.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

enum class FormType : int32_t;
enum class PopupType : int32_t;
class IFormState;
class IPopupManager;
class IPopupState;

VANTREL_ENUM(PopupQueueLayerId, int32_t, Popups = 0, ModalPopups = 1, Alerts = 2)

/// Opens popups and screens that the player hasn't requested, for example after a new level. Each entry waits until
/// nothing else is open and the tutorial's assistant isn't speaking. It then opens at once if the player has just
/// closed something. At other times, the player may be about to tap something, so the entry waits until the player
/// pauses. If a banner is visible in this pause, the entry also waits up to ten seconds until the banner disappears.
/// Alerts open first, then modal popups, other popups, and finally screens. Just after an entry has opened, taps are
/// ignored for a moment. All entries are removed when the player's session ends. If you open such a popup without this
/// queue, check `IsAnythingOpen`, `IsAnythingWaiting` and `TapGuard::HasPlayerPaused` first.
class PopupQueue : public Implements<Object, ISubscribable> {
public:
    void Subscribe() override;
    static PopupQueue& Instance();

    /// Adds a popup. When its turn comes, it opens only if `isDue` returns true. Then `onTurn` is called with true if
    /// the popup has opened. If the popup is shown only once, save in `onTurn` that the player has seen it. Don't save
    /// this earlier, because the player may close the game while the popup is still waiting.
    void Enqueue(const ToOpen<PopupType>& popup, PopupQueueLayerId layer, Func<bool()> isDue = nullptr,
                 Action<bool> onTurn = nullptr);
    void Enqueue(const ToOpen<FormType>& screen, Func<bool()> isDue = nullptr);
    /// Returns true while the player uses a tool of the map, or a screen or popup that the player has opened.
    /// Check this before you add a popup that would be out of date when the player has finished.
    bool IsPlayerBusy() const;
    /// Returns true if popups or screens are waiting, for example until the player has read a banner.
    bool IsAnythingWaiting() const noexcept { return !_waiting.empty(); }
    /// Opens the next popup in the next frame, if the player isn't busy then. Call this when a tool of the main scene
    /// closes.
    void OpenNextSoon();
    /// Keeps the screen free for two seconds, so that the player can watch a battle or a finished building. During this
    /// time, popups and screens open only if the player has just closed something, or if they come from
    /// `EnqueueOverForms` or `FollowUp`.
    void LetWatch();
    /// Adds a popup that opens at once, even while the player uses a screen. Use this for popups that can't wait until
    /// the player leaves the screen, and for popups that show the result of an action on the screen.
    void EnqueueOverForms(const ToOpen<PopupType>& popup, PopupQueueLayerId layer);
    /// Adds a screen that opens even while the player uses another screen, if `isDue` returns true. Like other entries,
    /// it waits until the player pauses or closes something.
    void EnqueueOverForms(const ToOpen<FormType>& screen, Func<bool()> isDue);
    /// Removes waiting popups of this type if `isReplaced` returns true for their state. Call this before a newer popup
    /// replaces them.
    void Withdraw(PopupType type, const Func<bool(const Object&)>& isReplaced);
    /// Adds a popup that opens before all waiting popups. Use this if a popup closes and the new popup continues it.
    void FollowUp(const ToOpen<PopupType>& popup, PopupQueueLayerId layer);
    /// Adds a screen that opens before all waiting popups, if `isDue` returns true.
    void FollowUp(const ToOpen<FormType>& screen, Func<bool()> isDue);

private:
    struct Entry {
        std::optional<ToOpen<PopupType>> popup;  // null for a screen
        PopupQueueLayerId layer;
        std::optional<ToOpen<FormType>> form = {};
        bool isOverForms = false;
        Func<bool()> isDue = nullptr;
        Action<bool> onTurn = nullptr;
        bool isFollowUp = false;

        int32_t Priority() const {
            if (isFollowUp) return std::numeric_limits<int32_t>::max();
            return popup ? static_cast<int32_t>(layer) : -1;
        }
    };
    void Add(Entry entry);
    void AddFirst(Entry entry);
    void Open(const Entry& entry);
    void OpenNext();
    void Clear();
    void OnPopupChanged(Link<IPopupState> popup);
    void Listen(bool isListening);
    static Ref<IPopupManager> ManagerOf(PopupQueueLayerId layer);

    std::vector<Entry> _waiting;  // the last entry opens first
    std::optional<Entry> _current;  // the popup that is open now
    Link<IFormState> _openedForm;  // the last screen that this queue has opened, except reports
    bool _isListening = false;
    bool _isOpeningSoon = false;
    bool _isAssistantSpeaking = false;
    TimeSpan _watchedUntil;  // see `LetWatch`
    std::optional<TimeSpan> _waitsForBannersSince;  // null if no entry waits for them
    EventSubscriber _subscriber;
    const Action<Link<IPopupState>> _onPopupChanged{this, &PopupQueue::OnPopupChanged};
    const Action<FormType> _onFormClosed = [this](FormType) { OpenNextSoon(); };
};

/// Asks the player several questions, one after the other, before an action. If the player answers one with "no", the
/// action is cancelled.
///
///     New<AlertSequence>([=] { Send(); }, {{[=] { return LosesShield(); }, LosesShieldKey}, ...})->StartProcess();
class AlertSequence : public Object {
public:
    struct AlertCheck {
        /// Returns true if the question must be asked. Called after the player has answered the previous question.
        Func<bool()> CheckIsShowAlert;
        const char* AlertMessage;  // key of a localized text
    };
    AlertSequence(Action<> finalAction, std::vector<AlertCheck> alerts)
        : _finalAction(std::move(finalAction)), _alerts(std::move(alerts)) {}

    void StartProcess() { Process(0); }

private:
    void Process(size_t from);

    const Action<> _finalAction;
    const std::vector<AlertCheck> _alerts;
};

}
