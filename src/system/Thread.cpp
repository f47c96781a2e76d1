#include "system/Thread.h"

#include <pthread.h>

#include <string>
#include <thread>

#include "base/Exception.h"
#include "system/Threads.h"
#include "system/WaitEvent.h"

namespace vantrel {

struct Thread::State : Object {
    WaitEvent ended;
};

// Each thread has its own value of this variable. If a `Thread` object has started the thread, the value is the `State`
// of this object. Otherwise it is null. IsCurrent() compares this pointer instead of thread ids, because a new thread
// can get the id of an ended one.
static thread_local const void* current = nullptr;

/// Starts a thread that runs `work`. This object can be destroyed while the thread is still running, because the thread
/// only uses the `State`.
Thread::Thread(const String& name, Action<> work) : _state(New<State>()) {
    std::thread thread([state = _state, name, work = std::move(work)]() mutable {
        current = state.Get();
        constexpr size_t LongestName = 15;  // Linux accepts no longer names
        pthread_setname_np(pthread_self(), std::string(name.View().substr(0, LongestName)).c_str());
        RunGuarded(work);
        work = nullptr;  // destroyed before the thread counts as ended, so that Join() also waits for the destructors
        state->ended.Set();
    });
    thread.detach();
}

Thread::~Thread() = default;

void Thread::Join() {
    if (IsCurrent()) throw InvalidOperationException("A thread can't wait for its own end");
    _state->ended.Wait();
}

bool Thread::IsCurrent() const noexcept { return _state.Get() == current; }

}
