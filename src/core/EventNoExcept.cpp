/*
 * Logs exceptions that event handlers throw and passes event calls on to the main thread.
 */
#include "core/EventNoExcept.h"

#include "base/Exception.h"
#include "core/LogManager.h"
#include "core/MainThread.h"

namespace vantrel {

static constinit Logger Log("EventNoExcept");

// Takes the event's tag as an argument, because the handler may have destroyed the event before it
// threw.
void EventNoExceptBase::LogError(const String& tag, const String& handlerTag) noexcept {
    const auto e = ExceptionRef::Current();
    Log.ErrorFormat(e, "{0}: handler {1} thrown exception - {2}", tag, handlerTag, e->Message());
}

void EventNoExceptBase::DispatchOnMainThread(Action<> dispatch) {
    MainThread::DispatchOrEnqueue("EventNoExcept", std::move(dispatch));
}

void EventNoExceptBase::EnqueueOnMainThread(Action<> dispatch) {
    MainThread::Enqueue("EventNoExcept", std::move(dispatch));
}

}
