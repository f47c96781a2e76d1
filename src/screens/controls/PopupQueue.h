#pragma once

#include <initializer_list>
#include <vector>

#include "base/Action.h"
#include "core/EventSubscriber.h"
#include "core/Locator.h"
#include "engine/nodes/Link.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

enum class FormType : int32_t;
enum class PopupType : int32_t;
class IPopupManager;
class IPopupState;

VANTREL_ENUM(PopupQueueLayerId, int32_t, Popups = 0, ModalPopups = 1, Alerts = 2)

/// Popups and screens that nobody has asked for. Each waits until nothing else is open and the assistant has spoken,
/// popups of higher layers first and screens last, and takes no tap that was meant for what was there. All are dropped
/// with the player's session. Whoever opens one by other means asks `IsAnythingOpen` first.
class PopupQueue : public Implements<Object, ISubscribable> {
public:
    void Subscribe() override;
    static PopupQueue& Instance();

    /// Adds a popup. It opens only if `isDue` still returns true when its turn comes. Then `onTurn` is called with
    /// whether the popup has opened. Save there that the player has been told, not before: the game may end while the
    /// popup waits.
    void Enqueue(PopupType type, PopupQueueLayerId layer, const Ref<Object>& state = nullptr,
                 Func<bool()> isDue = nullptr, Action<bool> onTurn = nullptr);
    void Enqueue(FormType type, const Ref<Object>& state, Func<bool()> isDue = nullptr);
    /// True while the player uses a screen, a popup that the player has opened, or a tool of the main scene. Popups
    /// that are only of interest at once aren't queued then.
    bool IsPlayerBusy() const;
    /// Opens the next popup in the next frame, if the player isn't busy then. Call this when a tool of the main scene
    /// closes.
    void OpenNextSoon();
    /// For what can't wait until he leaves the screen that he is at, or answers what he has done there.
    void EnqueueOverForms(PopupType type, PopupQueueLayerId layer, const Ref<Object>& state = nullptr);
    /// Drops those popups that still wait and that a newer one replaces.
    void Withdraw(PopupType type, const Func<bool(const Object&)>& isReplaced);
    /// For one that belongs to another that is closing: before all others.
    void FollowUp(PopupType type, PopupQueueLayerId layer, const Ref<Object>& state = nullptr);

private:
    struct Entry {
        std::optional<PopupType> popup;  // none for a screen
        PopupQueueLayerId layer;
        Ref<Object> state;
        bool isOverForms = false;
        std::optional<FormType> form = {};
        Func<bool()> isDue = nullptr;
        Action<bool> onTurn = nullptr;

        int32_t Priority() const { return popup ? static_cast<int32_t>(layer) : -1; }
    };
    void Add(Entry entry);
    void Open(const Entry& entry);
    void OpenNext();
    void Clear();
    void OnPopupChanged(Link<IPopupState> popup);
    void Listen(bool on);
    static Ref<IPopupManager> ManagerOf(PopupQueueLayerId layer);

    std::vector<Entry> _waiting;  // the next one last
    std::optional<Entry> _current;  // a popup, until it closes
    bool _isListening = false;
    bool _isOpeningSoon = false;
    bool _isAssistantSpeaking = false;
    EventSubscriber _subscriber;
    const Action<Link<IPopupState>> _onPopupChanged{this, &PopupQueue::OnPopupChanged};
    const Action<FormType> _onFormClosed = [this](FormType) { OpenNextSoon(); };
};

/// Questions to be answered with yes, one after the other, before something is done:
///
///     New<AlertSequence>([=] { Send(); }, {{[=] { return LosesShield(); }, LosesShieldKey}, ...})->StartProcess();
class AlertSequence : public Object {
public:
    struct AlertCheck {
        /// Asked when its turn comes.
        Func<bool()> CheckIsShowAlert;
        const char* AlertMessage;  // a key
    };
    AlertSequence(Action<> finalAction, std::vector<AlertCheck> alerts,
                  DialogResult buttons = DialogResult::Yes | DialogResult::No)
        : _finalAction(std::move(finalAction)), _alerts(std::move(alerts)), _buttons(buttons) {}

    void StartProcess() { Process(0); }

private:
    void Process(size_t from);

    const Action<> _finalAction;
    const std::vector<AlertCheck> _alerts;
    const DialogResult _buttons;
};

}
