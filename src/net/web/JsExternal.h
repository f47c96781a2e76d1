#pragma once

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

/// The script of the web page around the game. This application has no page: nobody answers, and nobody calls.
class JsExternal {
public:
    static void Call(const String& methodName, const String& json = nullptr) {}
    static String CallWithResult(const String& methodName, const String& json = nullptr) { return nullptr; }

    // Handlers that the page calls by name.
    static void Subscribe(const String& methodName, const Action<>& action) {}
    static void Subscribe(const String& methodName, const Action<int32_t>& action) {}
    static void Subscribe(const String& methodName, const Action<bool>& action) {}
    static void Unsubscribe(const String& methodName, const Action<>& action) {}
    static void Unsubscribe(const String& methodName, const Action<int32_t>& action) {}
    static void Unsubscribe(const String& methodName, const Action<bool>& action) {}
};

}
