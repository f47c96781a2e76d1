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
    std::atomic<std::thread::id> id;
};

Thread::Thread(const String& name, Action<> work) : _state(New<State>()) {
    std::thread thread([state = _state, name, work = std::move(work)]() mutable {
        state->id = std::this_thread::get_id();
        pthread_setname_np(pthread_self(), std::string(name.View().substr(0, 15)).c_str());
        RunGuarded(work);
        work = nullptr;  // whoever joins may count on all that it held being gone
        state->ended.Set();
    });
    _state->id = thread.get_id();
    thread.detach();
}

Thread::~Thread() = default;

void Thread::Join() {
    if (IsCurrent()) throw InvalidOperationException("A thread can't wait for its own end");
    _state->ended.Wait();
}

bool Thread::IsCurrent() const noexcept { return _state->id == std::this_thread::get_id(); }

}
