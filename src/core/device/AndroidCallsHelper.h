#pragma once

#include <initializer_list>

#include "base/String.h"
#include "base/Value.h"

namespace vantrel {

/// Calls methods of a plugin class of the device by name:
///
///     AndroidCallsHelper("com.orvandi.support.Support").CallStaticMethod("HasPermissions").To<bool>()
///
/// Exceptions of the method are passed on.
class AndroidCallsHelper {
public:
    explicit AndroidCallsHelper(String helperClassName = "") : _targetClassName(std::move(helperClassName)) {}

    const String& TargetClassName() const noexcept { return _targetClassName; }
    /// Returns true if the device has the plugin class that this object calls. Desktop machines have no such classes.
    bool Exists() const;
    Value CallStaticMethod(const String& methodName, std::initializer_list<Value> args = {}) const;
    /// Calls a method of the application's current activity.
    static Value CallMethodFromActivity(const String& methodName, std::initializer_list<Value> args = {});

private:
    String _targetClassName;
};

}
