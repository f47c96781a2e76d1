#pragma once

#include <initializer_list>
#include <vector>

#include "base/Action.h"
#include "core/EventSubscriber.h"
#include "core/Locator.h"
#include "engine/nodes/Link.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

enum class PopupType : int32_t;
class IPopupManager;
class IPopupState;

VANTREL_ENUM(PopupQueueLayerId, int32_t, Popups = 0, ModalPopups = 1, Alerts = 2)

/// Popups that come by themselves and mustn't lie on one another: each waits until nothing else is open and the
/// assistant has spoken, those of higher layers first. One of a higher layer puts back one that the queue has opened
/// below it. All are dropped with the player's session. Whoever opens one by other means asks `IsPopupOpen` first.
class PopupQueue : public Implements<Object, ISubscribable> {
public:
    void Subscribe() override;
    static PopupQueue& Instance();

    void Enqueue(PopupType type, PopupQueueLayerId layer, const Ref<Object>& state = nullptr);
    /// For one that belongs to another that is closing: before all others.
    void FollowUp(PopupType type, PopupQueueLayerId layer, const Ref<Object>& state = nullptr);

private:
    struct Entry {
        PopupType type;
        PopupQueueLayerId layer;
        Ref<Object> state;
    };
    void Add(Entry entry);
    void OpenNextSoon();
    void OpenNext();
    void Clear();
    void OnPopupChanged(Link<IPopupState> popup);
    void Listen(bool on);
    static Ref<IPopupManager> ManagerOf(PopupQueueLayerId layer);

    std::vector<Entry> _waiting;  // the next one last
    std::optional<Entry> _current;
    bool _isListening = false;
    bool _isOpeningSoon = false;
    bool _isAssistantSpeaking = false;
    EventSubscriber _subscriber;
    const Action<Link<IPopupState>> _onPopupChanged{this, &PopupQueue::OnPopupChanged};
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
