#pragma once

#include <initializer_list>

#include "base/String.h"
#include "base/Value.h"

namespace vantrel {

/// Calls methods of a plugin by their names. The plugin is a class that is installed on the player's device:
///
///     AndroidCallsHelper("com.orvandi.support.Support").CallStaticMethod("HasPermissions").To<bool>()
///
/// If the method throws an exception, the caller receives it.
class AndroidCallsHelper {
public:
    explicit AndroidCallsHelper(String helperClassName = "") : _targetClassName(std::move(helperClassName)) {}

    const String& TargetClassName() const noexcept { return _targetClassName; }
    /// Returns true if the device has the plugin class that this object calls. Desktop machines only have replacements
    /// for some of these classes.
    bool Exists() const;
    Value CallStaticMethod(const String& methodName, std::initializer_list<Value> args = {}) const;
    /// Calls a method of the activity, which is the object that represents the application on the device.
    static Value CallMethodFromActivity(const String& methodName, std::initializer_list<Value> args = {});

private:
    String _targetClassName;
};

}
