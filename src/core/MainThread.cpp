/*
 * Remembers which thread is the main one and lets other threads hand actions to it.
 * InitOnMainThread() stores the address of a thread-local variable, and the IsCurrent functions
 * compare their own thread's address with it. Queued actions wait in one shared ActionQueue until
 * TryDispatchEventQueuesOnMainThread() runs them, ahead of the subscribers. InitOnMainThread()
 * must come first, because dispatching throws without a main thread.
 */
#include "core/MainThread.h"

#include <vector>

#include "base/Exception.h"
#include "base/TimeSpan.h"
#include "core/ActionQueue.h"
#include "core/LogManager.h"

namespace vantrel {

static constinit Logger Log("MainThread");

namespace {

struct State {
    ActionQueue actions;
    std::vector<Ref<IEvents>> subscribers;  // only changed while the program starts
};

// Creates the state at the first call and never deletes it, so it can still be used while static
// objects are destroyed at exit.
State& GetState() {
    static auto& state = *new State();
    return state;
}

// Each thread has its own copy of this variable. So the address of the copy identifies the thread.
thread_local char thisThread;
constinit std::atomic<const char*> mainThread{nullptr};

/// Converts "void vantrel::AppModel::Stop()" to "AppModel.Stop(), line 120".
String CallerName(const std::source_location& caller) {
    std::string_view name = caller.function_name();
    name = name.substr(0, name.find('('));    // "void vantrel::AppModel::Stop"
    // The parameters must be cut off before this, as they can contain spaces too. Without a space,
    // as in a constructor, `npos + 1` is 0 and the whole name stays.
    name = name.substr(name.rfind(' ') + 1);  // "vantrel::AppModel::Stop"
    const auto end = name.rfind("::");
    if (end == name.npos) return Format("{0}(), line {1}", name, caller.line());
    const auto type = name.substr(0, end);  // "vantrel::AppModel"
    const auto start = type.rfind("::");
    return Format("{0}.{1}(), line {2}", type.substr(start == type.npos ? 0 : start + 2), name.substr(end + 2),
                  caller.line());
}

}

void MainThread::InitOnMainThread() {
    const char* none = nullptr;
    // Succeeds only while `mainThread` is null, so a second call throws, even on the same thread,
    // unless Reset() ran in between.
    if (!mainThread.compare_exchange_strong(none, &thisThread))
        throw InvalidOperationException("MainThreadId is already set");
    LogManager::GetLogger("MainThread");  // creates the log, which then also logs uncaught exceptions of all threads
}

bool MainThread::IsCurrent() {
    const auto* main = mainThread.load(std::memory_order_relaxed);
    if (!main) throw InvalidOperationException("MainThread is not set");
    return main == &thisThread;
}

bool MainThread::IsCurrentUnsafe() noexcept {
    const auto* main = mainThread.load(std::memory_order_relaxed);
    return !main || main == &thisThread;
}

bool MainThread::IsCurrentSafe() noexcept { return mainThread.load(std::memory_order_relaxed) == &thisThread; }

void MainThread::CheckCurrent(std::source_location caller) {
    if (!IsCurrent()) throw InvalidOperationException("method must be called on Main Thread\r\n" + CallerName(caller));
}

void MainThread::Enqueue(const String& tag, Action<> action) {
    if (!action) throw ArgumentNullException("action");
    GetState().actions.Enqueue(tag, std::move(action));
}

void MainThread::DispatchOrEnqueue(const String& tag, Action<> action) {
    if (!action) throw ArgumentNullException("action");
    // Unlike Enqueue(), this throws if no main thread is set, because IsCurrent() does.
    if (!IsCurrent()) return GetState().actions.Enqueue(tag, std::move(action));
    try {
        action();
    } catch (...) {
        const auto e = ExceptionRef::Current();
        Log.ErrorFormat(e, "{0}: action thrown exception - {1}", tag, e->Message());
    }
}

void MainThread::AddSubscriber(const Ref<IEvents>& subscriber) { GetState().subscribers.push_back(subscriber); }

bool MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan timeLimit) {
    CheckCurrent();
    auto& state = GetState();
    state.actions.Dispatch();
    // Each subscriber gets the full `timeLimit`. Those after the first that returns true aren't
    // called in this frame.
    for (const auto& subscriber : state.subscribers)
        if (subscriber->Dispatch(timeLimit)) return true;
    return false;
}

void MainThread::Reset() {
    mainThread = nullptr;
    auto& state = GetState();
    state.actions.Clear();
    state.subscribers.clear();
}

}
