#pragma once

#include <source_location>

#include "base/Action.h"

namespace vantrel {

class String;
class TimeSpan;

/// An event queue that runs on the main thread in each frame.
class IEvents : public Interface {
public:
    /// Runs waiting events for up to about `timeLimit`. If it returns true, the queues after this one aren't run in
    /// this frame.
    virtual bool Dispatch(TimeSpan timeLimit) = 0;
};

/// The thread on which all screens run. Other threads use Enqueue() to run code on it. If an action throws, the
/// exception is logged with the tag, and the other actions still run.
class MainThread {
public:
    static void InitOnMainThread();

    /// Throws if InitOnMainThread() wasn't called yet.
    static bool IsCurrent();
    /// Returns true if InitOnMainThread() wasn't called yet.
    static bool IsCurrentUnsafe() noexcept;
    /// Returns false if InitOnMainThread() wasn't called yet.
    static bool IsCurrentSafe() noexcept;
    /// Throws if this isn't the main thread.
    static void CheckCurrent(std::source_location caller = std::source_location::current());

    /// Runs the action in the next frame. Can be called from any thread.
    static void Enqueue(const String& tag, Action<> action);
    /// Runs the action at once if this is the main thread. Otherwise it runs in the next frame.
    static void DispatchOrEnqueue(const String& tag, Action<> action);

    static void AddSubscriber(const Ref<IEvents>& subscriber);
    /// Runs all queued actions, and then the subscribers until one of them returns true. Returns false if none does.
    /// That means that another thread is using the player's state. Then queues that need this state must wait for the
    /// next frame.
    static bool TryDispatchEventQueuesOnMainThread(TimeSpan timeLimit);

    /// Forgets the main thread, all actions and all subscribers. Only for tests.
    static void Reset();
};

}
