#pragma once

#include <source_location>

#include "base/Action.h"

namespace vantrel {

class String;
class TimeSpan;

/// An event queue that the main thread runs once a frame.
class IEvents : public Interface {
public:
    /// Runs what waits for about that long; whether the queues after this one may wait for the next frame.
    virtual bool Dispatch(TimeSpan timeLimit) = 0;
};

/// The thread of all screens and view-models, and the way onto it for everybody else. The tag names an action in error
/// records; a failing action is logged and doesn't stop the others.
class MainThread {
public:
    static void InitOnMainThread();

    /// Throws as long as there is no main thread.
    static bool IsCurrent();
    /// True as long as there is no main thread.
    static bool IsCurrentUnsafe() noexcept;
    /// False as long as there is no main thread.
    static bool IsCurrentSafe() noexcept;
    /// Throws on any other thread.
    static void CheckCurrent(std::source_location caller = std::source_location::current());

    /// Runs the action with the next frame's batch. From any thread.
    static void Enqueue(const String& tag, Action<> action);
    /// Runs it at once if this is the main thread.
    static void DispatchOrEnqueue(const String& tag, Action<> action);

    static void AddSubscriber(const Ref<IEvents>& subscriber);
    /// One frame: all queued actions, then the subscribers in their order until one of them gives true. False when none
    /// did: the player's state is in use elsewhere, and the queues that need it must wait for the next frame.
    static bool TryDispatchEventQueuesOnMainThread(TimeSpan timeLimit);

    /// Forgets thread, actions and subscribers. For tests.
    static void Reset();
};

}
