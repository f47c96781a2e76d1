/*
 * Forwards calls by name to the device: static methods go to the plugin class, other methods to
 * the activity.
 */
#include "core/device/AndroidCallsHelper.h"

#include "base/Exception.h"
#include "system/Device.h"
#include "system/System.h"

namespace vantrel {

bool AndroidCallsHelper::Exists() const {
    try {
        return static_cast<bool>(System::Device().GetClass(_targetClassName));
    } catch (const DeviceException&) {
        // A class whose lookup fails with a device exception counts as absent. Exceptions of other
        // types still reach the caller.
        return false;
    }
}

Value AndroidCallsHelper::CallStaticMethod(const String& methodName, std::initializer_list<Value> args) const {
    if (String::IsNullOrEmpty(_targetClassName))
        throw InvalidOperationException("You must set TargetClassName before call this method");
    return System::Device().Call(_targetClassName, methodName, args);
}

Value AndroidCallsHelper::CallMethodFromActivity(const String& methodName, std::initializer_list<Value> args) {
    return System::Device().Activity()->Call(methodName, args);
}

}
