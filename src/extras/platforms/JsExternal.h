#pragma once

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

/// Calls the script of the web page that contains the game. This application doesn't run in a web page, so the
/// functions do nothing.
class JsExternal {
public:
    static void Call(const String& methodName, const String& json = nullptr) {}
    static String CallWithResult(const String& methodName, const String& json = nullptr) { return nullptr; }

    // In a web page, these functions let the page's script call `action` by the name `methodName`.
    static void Subscribe(const String& methodName, const Action<>& action) {}
    static void Subscribe(const String& methodName, const Action<int32_t>& action) {}
    static void Subscribe(const String& methodName, const Action<bool>& action) {}
    static void Unsubscribe(const String& methodName, const Action<>& action) {}
    static void Unsubscribe(const String& methodName, const Action<int32_t>& action) {}
    static void Unsubscribe(const String& methodName, const Action<bool>& action) {}
};

}
