#include "core/EventNoExcept.h"

#include "base/Exception.h"
#include "core/LogManager.h"
#include "core/MainThread.h"

namespace vantrel {

static constinit Logger Log("EventNoExcept");

void EventNoExceptBase::LogError(const String& handlerTag) const noexcept {
    try {
        const auto e = ExceptionRef::Current();
        Log.Error(String::Concat({_tag.ViewOrEmpty(), ": handler ", handlerTag.ViewOrEmpty(), " thrown exception - ",
                                  e->Message().ViewOrEmpty()}),
                  e);
    } catch (...) {
        Log.Error("Handler failed");
    }
}

void EventNoExceptBase::DispatchOnMainThread(Action<> dispatch) {
    MainThread::DispatchOrEnqueue("EventNoExcept", std::move(dispatch));
}

void EventNoExceptBase::EnqueueOnMainThread(Action<> dispatch) {
    MainThread::Enqueue("EventNoExcept", std::move(dispatch));
}

}
