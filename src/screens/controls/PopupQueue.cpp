#include "screens/controls/PopupQueue.h"

#include <algorithm>

#include "core/AppModel.h"
#include "core/Guarded.h"
#include "screens/notifications/NotificationsContext.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/IsPopupOpen.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static constinit Logger Log("PopupQueue");

static constexpr PopupQueueLayerId Layers[] = {PopupQueueLayerId::Popups, PopupQueueLayerId::ModalPopups,
                                               PopupQueueLayerId::Alerts};

void PopupQueue::Subscribe() {
    _subscriber.Subscribe<GlobalEventAppModelStop>("PopupQueue", [this](const auto&) { Clear(); });
    _subscriber.Subscribe<GlobalEventWizardActiveStatus>("PopupQueue.Assistant", [this](const auto& status) {
        _isAssistantSpeaking = status.IsActive;
        OpenNextSoon();
    });
}

PopupQueue& PopupQueue::Instance() { return *AppViewModelOf<PopupQueue>::Impl(); }

Ref<IPopupManager> PopupQueue::ManagerOf(PopupQueueLayerId layer) {
    return layer == PopupQueueLayerId::Popups        ? AppViewModel::Popups()
           : layer == PopupQueueLayerId::ModalPopups ? AppViewModel::ModalPopups()
                                                     : AppViewModel::Alerts();
}

void PopupQueue::Add(Entry entry) {
    const auto place =
        std::find_if(_waiting.begin(), _waiting.end(), [&](const Entry& other) { return other.layer >= entry.layer; });
    _waiting.insert(place, std::move(entry));
}

void PopupQueue::Enqueue(PopupType type, PopupQueueLayerId layer, const Ref<Object>& state) {
    Add({type, layer, state});
    if (const auto current = _current; current && current->layer < layer) {
        ManagerOf(current->layer)->CloseSync(current->type);
        Add(*current);
    }
    Listen(true);
    OpenNextSoon();
}

void PopupQueue::FollowUp(PopupType type, PopupQueueLayerId layer, const Ref<Object>& state) {
    if (!_isAssistantSpeaking) return ManagerOf(layer)->Open(type, state);
    _waiting.push_back({type, layer, state});
    Listen(true);
}

void PopupQueue::OpenNextSoon() {
    if (!std::exchange(_isOpeningSoon, true))
        AppViewModel::CallOnNextFrame({this, &PopupQueue::OpenNext}, "PopupQueue");
}

void PopupQueue::OpenNext() {
    _isOpeningSoon = false;
    while (!_current && !_waiting.empty()) {
        if (_isAssistantSpeaking || IsPopupOpen()) return;
        const auto next = std::move(_waiting.back());
        _waiting.pop_back();
        _current = next;
        bool isDone = false;
        Guarded(Log, "Failed to open a popup", [&] {
            ManagerOf(next.layer)->OpenSync(next.type, next.state);
            isDone = true;
        });
        if (!isDone) _current.reset();
    }
    if (!_current) Listen(false);
}

void PopupQueue::OnPopupChanged(Link<IPopupState> popup) {
    if (popup && popup->IsOpened()) return;
    // Without a popup, those that were to be opened won't be.
    if (_current && (popup ? popup->Type() == _current->type : !ManagerOf(_current->layer)->IsOpened(_current->type)))
        _current.reset();
    OpenNextSoon();
}

void PopupQueue::Clear() {
    _waiting.clear();
    _current.reset();
    _isAssistantSpeaking = false;
    Listen(false);
}

void PopupQueue::Listen(bool on) {
    if (_isListening == on) return;
    _isListening = on;
    for (const auto layer : Layers) {
        const auto& changed = ManagerOf(layer)->PopupChanged();
        on ? changed.Subscribe(_onPopupChanged) : changed.Unsubscribe(_onPopupChanged);
    }
}

void AlertSequence::Process(size_t from) {
    for (; from < _alerts.size(); ++from)
        if (_alerts[from].CheckIsShowAlert()) {
            const auto box = New<AlertPopupContextState>();
            box->Buttons = _buttons;
            box->IsCancellable = true;
            box->Message = Localized(_alerts[from].AlertMessage);
            box->OnDialogResult = [self = Ref(this), from](DialogResult answer) {
                if (answer == DialogResult::Yes || answer == DialogResult::Ok) self->Process(from + 1);
            };
            return AppViewModel::Alerts()->OpenSync(PopupType::AlertPopup, box);
        }
    _finalAction();
}

}
