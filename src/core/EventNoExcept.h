#pragma once

#include "core/EventHandlerCollection.h"

namespace vantrel {

/// The part of an event that doesn't depend on the types of its arguments.
class EventNoExceptBase {
public:
    const String& Tag() const noexcept { return _tag; }
    /// Logs that a handler has thrown an exception. Call this in the catch block.
    void LogError(const String& handlerTag) const noexcept { LogError(_tag, handlerTag); }

protected:
    explicit EventNoExceptBase(String tag) noexcept : _tag(std::move(tag)) {}

    static void LogError(const String& tag, const String& handlerTag) noexcept;
    /// Runs the callback on the main thread. If this is the main thread, it runs at once.
    static void DispatchOnMainThread(Action<> dispatch);
    /// Runs the callback in the next frame of the main thread.
    static void EnqueueOnMainThread(Action<> dispatch);

private:
    String _tag;
};

/// An event that calls its subscribers. If one of them throws, the exception is logged and the others are still called.
///
///     const EventNoExcept<int64_t> NotesChanged{"NoteManager.NotesChanged"};
///
/// Copies of an event share their subscribers.
template <class... Args>
class EventNoExcept : public EventNoExceptBase {
public:
    using Handler = Action<Args...>;

    explicit EventNoExcept(const String& tag) : EventNoExceptBase(tag), _handlers(New<EventHandlerCollection>(tag)) {}

    /// An action that is subscribed twice is called twice.
    void Subscribe(Handler action, String tag = nullptr) const { _handlers->Add({std::move(action), std::move(tag)}); }
    void Unsubscribe(const Handler& action) const { _handlers->Remove(action); }

    /// Calls all subscribers on this thread. If a subscriber is added or removed during the call, this only affects
    /// later calls.
    void Dispatch(Args... args) const {
        const auto snapshot = _handlers->Get();
        if (!snapshot) return;
        for (const auto& handler : snapshot->Handlers) {
            try {
                Handler::Call(*handler.Action.Target(), args...);
            } catch (...) {
                LogError(snapshot->EventTag, handler.Tag);
            }
        }
    }

    /// Calls all subscribers on the main thread in its next frame. Events without arguments are an exception: if the
    /// caller is on the main thread, their subscribers are called before this function returns.
    void Enqueue(Args... args) const {
        if (_handlers->IsEmpty()) return;
        if constexpr (sizeof...(Args) == 0)
            DispatchOnMainThread([event = *this] { event.Dispatch(); });
        else
            EnqueueOnMainThread([event = *this, ... args = std::decay_t<Args>(args)] { event.Dispatch(args...); });
    }

    const Ref<EventHandlerCollection>& Handlers() const noexcept { return _handlers; }
    /// Returns true if `a` and `b` are copies of the same event.
    friend bool operator==(const EventNoExcept& a, const EventNoExcept& b) noexcept {
        return a._handlers == b._handlers;
    }

private:
    Ref<EventHandlerCollection> _handlers;
};

}
