#pragma once

#include <source_location>

#include "base/Action.h"

namespace vantrel {

class String;
class TimeSpan;

/// An event queue that runs on the main thread in each frame.
class IEvents : public Interface {
public:
    /// Runs the waiting events, for about `timeLimit` at most. Returns false if the queue can't run now, for example
    /// because another thread is using the player's state.
    virtual bool Dispatch(TimeSpan timeLimit) = 0;
};

/// The thread on which all screens run. Other threads use Enqueue() to run code on it. If an action throws, the
/// exception is logged with the tag, and the other actions still run.
class MainThread {
public:
    static void InitOnMainThread();

    /// Returns true on the main thread. Throws if InitOnMainThread() wasn't called yet.
    static bool IsCurrent();
    /// Like IsCurrent(), but returns true if InitOnMainThread() wasn't called yet.
    static bool IsCurrentUnsafe() noexcept;
    /// Like IsCurrent(), but returns false if InitOnMainThread() wasn't called yet.
    static bool IsCurrentSafe() noexcept;
    /// Throws if this isn't the main thread.
    static void CheckCurrent(std::source_location caller = std::source_location::current());

    /// Runs the action in the next frame. Can be called from any thread.
    static void Enqueue(const String& tag, Action<> action);
    /// Runs the action at once if this is the main thread. Otherwise it runs in the next frame. Exceptions are logged.
    static void DispatchOrEnqueue(const String& tag, Action<> action);

    static void AddSubscriber(const Ref<IEvents>& subscriber);
    /// Call this in each frame. Runs all queued actions. Then calls Dispatch() of the subscribers, until one returns
    /// true. The game has one subscriber, the queue for user events. It can't run while another thread is using the
    /// player's state. This function then returns false, and the screens aren't refreshed in this frame.
    static bool TryDispatchEventQueuesOnMainThread(TimeSpan timeLimit);

    /// Forgets the main thread, all actions and all subscribers. Only for tests.
    static void Reset();
};

}
