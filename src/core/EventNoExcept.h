#pragma once

#include "core/EventHandlerCollection.h"

namespace vantrel {

/// What all events share: a name for error records.
class EventNoExceptBase {
public:
    const String& Tag() const noexcept { return _tag; }
    /// Writes the record for a handler that failed. Called in its catch block.
    void LogError(const String& handlerTag) const noexcept { LogError(_tag, handlerTag); }

protected:
    explicit EventNoExceptBase(String tag) noexcept : _tag(std::move(tag)) {}

    static void LogError(const String& tag, const String& handlerTag) noexcept;
    /// Runs it on the main thread: at once if that is the calling one.
    static void DispatchOnMainThread(Action<> dispatch);
    /// Runs it with the main thread's next batch.
    static void EnqueueOnMainThread(Action<> dispatch);

private:
    String _tag;
};

/// An event: a named list of subscribed actions. A failing one is logged, and the others run all the same.
///
///     const EventNoExcept<int64_t> NotesChanged{"NoteManager.NotesChanged"};
///
/// It is a handle: copies are the same event, which lives on for as long as there is one.
template <class... Args>
class EventNoExcept : public EventNoExceptBase {
public:
    using Handler = Action<Args...>;

    explicit EventNoExcept(const String& tag) : EventNoExceptBase(tag), _handlers(New<EventHandlerCollection>(tag)) {}

    /// An action subscribed twice runs twice.
    void Subscribe(Handler action, String tag = nullptr) const { _handlers->Add({std::move(action), std::move(tag)}); }
    void Unsubscribe(const Handler& action) const { _handlers->Remove(action); }

    /// Calls all subscribers now, on this thread. Those who come or go meanwhile do so from the next time on.
    void Dispatch(Args... args) const {
        if (_handlers->IsEmpty()) return;
        Loan loan;
        const auto* snapshot = loan.Borrow(_handlers->Get());
        if (!snapshot) return;
        for (const auto& handler : snapshot->Handlers()) {
            const auto& target = *handler.Action.Target();
            if (!loan.Use(target.receiver)) continue;
            try {
                Handler::CallHeld(target, args...);
            } catch (...) {
                LogError(snapshot->EventTag, handler.Tag);
            }
        }
    }

    /// Raises the event on the main thread. Without arguments and on the main thread, that is at once; with arguments
    /// it is always with the main thread's next batch.
    void Enqueue(Args... args) const {
        if (_handlers->IsEmpty()) return;
        if constexpr (sizeof...(Args) == 0)
            DispatchOnMainThread([event = *this] { event.Dispatch(); });
        else
            EnqueueOnMainThread([event = *this, ... args = std::decay_t<Args>(args)] { event.Dispatch(args...); });
    }

    const Ref<EventHandlerCollection>& Handlers() const noexcept { return _handlers; }
    /// The same event.
    friend bool operator==(const EventNoExcept& a, const EventNoExcept& b) noexcept {
        return a._handlers == b._handlers;
    }

private:
    Ref<EventHandlerCollection> _handlers;
};

}
