/*
 * Creates one event for each test hook and subscribes the hooks under their page names. Both steps
 * are generated from the hook lists in the header.
 */
#include "extras/platforms/JsTestService.h"

#include "extras/platforms/JsExternal.h"

namespace vantrel {

// Each event is created on first use and never destroyed, so it stays usable even while the
// program exits.
#define X(Hook, Event, PageName)                                                     \
    const EventNoExcept<>& JsTestService::Event() {                                  \
        static const auto& event = *new EventNoExcept<>("JsTestService." #Event);    \
        return event;                                                                \
    }
VANTREL_JS_HOOKS(X)
#undef X
#define X(Hook, Event, PageName)                                                         \
    const EventNoExcept<int32_t>& JsTestService::Event() {                               \
        static const auto& event = *new EventNoExcept<int32_t>("JsTestService." #Event); \
        return event;                                                                    \
    }
VANTREL_JS_ID_HOOKS(X)
#undef X

void JsTestService::Init() {
// `X` is defined separately for each list, because the hooks of the second one need
// `Action<int32_t>`.
#define X(Hook, Event, PageName) JsExternal::Subscribe(PageName, Action<>(&JsTestService::Hook));
    VANTREL_JS_HOOKS(X)
#undef X
#define X(Hook, Event, PageName) JsExternal::Subscribe(PageName, Action<int32_t>(&JsTestService::Hook));
    VANTREL_JS_ID_HOOKS(X)
#undef X
}

void JsTestService::Log(const String& value) { JsExternal::Call("TestWebgl.log", value); }

}
