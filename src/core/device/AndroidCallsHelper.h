#pragma once

#include <initializer_list>

#include "base/String.h"
#include "base/Value.h"

namespace vantrel {

/// Calls one of the device's plugin classes by name:
///
///     AndroidCallsHelper("com.orvandi.support.Support").CallStaticMethod("HasPermissions").To<bool>()
///
/// What the call throws reaches the caller.
class AndroidCallsHelper {
public:
    explicit AndroidCallsHelper(String helperClassName = "") : _targetClassName(std::move(helperClassName)) {}

    const String& TargetClassName() const noexcept { return _targetClassName; }
    /// Whether the device has the class; a machine that is none has none.
    bool Exists() const;
    Value CallStaticMethod(const String& methodName, std::initializer_list<Value> args = {}) const;
    /// Of the application's current activity.
    static Value CallMethodFromActivity(const String& methodName, std::initializer_list<Value> args = {});

private:
    String _targetClassName;
};

}
