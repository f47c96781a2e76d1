#include "viewmodel/RefreshableContext.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/RefreshableContextQueue.h"

namespace vantrel {

static constinit Logger Log("RefreshableContext");

VANTREL_TYPE(RefreshableContext, Context)

void RefreshableContext::EnableImpl() {
    _mask = RefreshableMask::FirstRefresh;
    AppViewModel::RefreshQueue()->Enqueue(this);
    Context::EnableImpl();
}

void RefreshableContext::DisableImpl() {
    AppViewModel::RefreshQueue()->Dequeue(this);
    Subscriber.Unsubscribe();
    Context::DisableImpl();
}

void RefreshableContext::MarkAsDirty() {
    MainThread::CheckCurrent();
    if (Enabled()) Enqueue(RefreshableMask::MarkAsDirty);
}

void RefreshableContext::MarkAsDirtyAndResubscribe() {
    MainThread::CheckCurrent();
    if (!Enabled()) return;
    Subscriber.Unsubscribe();
    Enqueue(RefreshableMask::MarkAsDirty | RefreshableMask::FirstRefresh);
}

/// Requests a refresh after an event. A disabled context has no subscriptions, so it is an error if an event reaches
/// it.
void RefreshableContext::MarkAsDirtyByEvent(RefreshableMask mask) {
    MainThread::CheckCurrent();
    if (Enabled())
        Enqueue(mask);
    else
        Log.ErrorFormat("{0} - MarkAsDirty() is called for disabled context by event\nFlag: {1}", GetType().Name(),
                        static_cast<uint32_t>(mask));
}

void RefreshableContext::Enqueue(RefreshableMask mask) {
    // If the mask isn't empty, the context is already in the queue.
    if (_mask == RefreshableMask()) AppViewModel::RefreshQueue()->Enqueue(this);
    _mask = _mask | mask;
}

/// The first time, also initializes it and subscribes to the events that it needs.
void RefreshableContext::RefreshNow(const UserReadGuard* user) {
    const auto mask = std::exchange(_mask, {});
    const bool isFirst = Has(mask, RefreshableMask::FirstRefresh);
    if (!Enabled()) return;
    // Nobody is logged in, so there is nothing to show.
    if (!user) {
        if (isFirst && !_initialized)
            Log.WarnFormat("{0} - Refresh() is called but user is empty", GetType().Name());
        return;
    }
    if (isFirst) {
        // The context subscribes again each time it was enabled, but it is initialized only once.
        if (!_initialized) {
            Initialize(*user);
            _initialized = true;
        }
        Subscribe(*user);
    }
    // The context isn't initialized if nobody was logged in at its first refresh or if `Initialize` has thrown.
    if (!_initialized) return;
    // The model regularly brings the player's state up to the current time. It calls this "normalizing". If this was
    // the only event, only a few values must be updated.
    if (mask == RefreshableMask::EventOnNormalized)
        RefreshOnNormalized(*user);
    else
        Refresh(*user);
}

}
