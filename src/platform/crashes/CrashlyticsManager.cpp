/*
 * Passes log lines, errors, keys and the player's id to static methods of a Java class on Android.
 * Init() has to come first: until it has set `_isReady`, the other functions drop their input and
 * don't keep it for later.
 */
#include "platform/crashes/CrashlyticsManager.h"

#include "base/text/Format.h"
#include "base/text/Url.h"
#include "core/EngineConsole.h"
#include "core/device/AndroidCallsHelper.h"

namespace vantrel {

static const AndroidCallsHelper& Reporter() {
    // Never deleted, so that it stays usable while other static objects are destroyed at exit.
    static const auto& reporter = *new AndroidCallsHelper("com.orvandi.crashlytics.CrashlyticsHelper");
    return reporter;
}

void CrashlyticsManager::Init() {
    if (!Reporter().Exists()) return;
    const auto status = Reporter().CallStaticMethod("CheckDependencies").To<int32_t>();
    // Only status 0 turns reporting on. With status 1, for example, `_isReady` stays false and
    // later messages are dropped.
    _isReady = status == 0;
    // Don't write this to the normal log, because the log passes its messages to this crash reporter.
    EngineConsole::Write(_isReady ? String("Firebase init success")
                                  : Format("Could not resolve all Firebase dependencies: {0}", status));
}

void CrashlyticsManager::Log(const String& message) {
    if (_isReady) Reporter().CallStaticMethod("Log", {Value::Of(HideQueryValues(message))});
}

void CrashlyticsManager::LogException(const ExceptionRef& exception) {
    if (_isReady)
        Reporter().CallStaticMethod("LogException",
                                    {Value::Of(exception->TypeName()), Value::Of(HideQueryValues(exception->Message())),
                                     Value::Of(HideQueryValues(exception->ToString()))});
}

void CrashlyticsManager::SetKeyValue(const String& key, const String& value) {
    if (_isReady) Reporter().CallStaticMethod("SetCustomKey", {Value::Of(key), Value::Of(value)});
}

void CrashlyticsManager::SetUserId(const String& id) {
    if (_isReady) Reporter().CallStaticMethod("SetUserId", {Value::Of(id)});
}

}
