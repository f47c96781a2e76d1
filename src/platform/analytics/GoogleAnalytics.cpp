/*
 * Sends analytics events to a Java plugin for Google Analytics in two layers.
 * GoogleAnalyticsWrapper decides whether an event is passed on and writes it to the console.
 * GoogleAnalyticsAndroid turns it into a call of a static Java method, without any check of its
 * own. The wrapper's Init() has to succeed first, because events before that are dropped and not
 * sent later.
 */
#include "platform/analytics/GoogleAnalytics.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/EngineConsole.h"
#include "core/device/AndroidCallsHelper.h"
#include "core/settings/BuildSettings.h"

namespace vantrel {

// Registers the field from which GoogleAnalyticsAndroid::Init() takes the code that it passes to
// the plugin.
VANTREL_TYPE(GoogleAnalyticsConfig, Object, FIELD(GoogleAnalyticsCode))

static void Call(const char* method, std::initializer_list<Value> arguments) {
    // The method is selected by its name at run time, so the names and the order of the arguments
    // must match the Java class.
    AndroidCallsHelper("com.orvandi.googleanalytics.GoogleAnalyticsHelper").CallStaticMethod(method, arguments);
}

/// Starts the Android plugin for Google Analytics. The arguments say how the plugin sends its reports, and identify
/// this build of the game.
void GoogleAnalyticsAndroid::Init() {
    // A dry run would send nothing.
    Call("Init", {Value::Of(GoogleAnalyticsConfig::Instance()->GoogleAnalyticsCode), Value::Of(/*dispatchPeriod=*/5),
                  Value::Of(/*dryRun=*/false), Value::Of(/*sampleFrequency=*/100.0f), Value::Of(/*anonymizeIp=*/false),
                  Value::Of(BuildSettingsConfig::BundleIdentifier()), Value::Of(BuildSettingsConfig::ProductName()),
                  Value::Of(BuildSettingsConfig::BundleVersion())});
}

// Doesn't check whether the plugin was started. GoogleAnalyticsWrapper does this before it calls
// any of the reporting methods.
void GoogleAnalyticsAndroid::LogEvent(const String& category, const String& eventName, const String& label,
                                      int64_t count) {
    Call("LogEvent", {Value::Of(category), Value::Of(eventName), Value::Of(label), Value::Of(count)});
}

void GoogleAnalyticsAndroid::LogScreen(const String& screenName) { Call("LogScreen", {Value::Of(screenName)}); }

void GoogleAnalyticsAndroid::ReportCampaign(const String& source, const String& campaign, const String& medium,
                                            const String& term, const String& content) {
    Call("ReportCampaign",
         {Value::Of(source), Value::Of(campaign), Value::Of(medium), Value::Of(term), Value::Of(content)});
}

void GoogleAnalyticsWrapper::Init() {
    // Without an implementation, the flag stays false. The other methods rely on this: they test
    // only the flag before they use the pointer.
    if (_isInitialized || !_implementation) return;
    EngineConsole::Write("Initialize GoogleAnalytics");
    _implementation->Init();
    // Comes last, so that an exception in the implementation's Init() leaves the flag false.
    // Events are then still dropped, and Init() can be called again.
    _isInitialized = true;
}

void GoogleAnalyticsWrapper::LogEvent(const String& category, const String& eventName, const String& label,
                                      int64_t count) {
    if (!_isInitialized) return;
    // Written before the call, so the console shows the event even if the plugin then throws an
    // exception.
    EngineConsole::Write("GoogleAnalytics Track event: " + eventName);
    _implementation->LogEvent(category, eventName, label, count);
}

void GoogleAnalyticsWrapper::LogScreen(const String& screenName) {
    if (!_isInitialized) return;
    EngineConsole::Write("GoogleAnalytics LogScreen: " + screenName);
    _implementation->LogScreen(screenName);
}

void GoogleAnalyticsWrapper::ReportCampaign(const String& source, const String& campaign, const String& medium,
                                            const String& term, const String& content) {
    // Returns before the text is formatted, so a dropped report leaves no line in the console that
    // looks like a sent one.
    if (!_isInitialized) return;
    EngineConsole::Write(
        Format("GoogleAnalytics ReportCampaign: source = {0}; campaign = {1}; medium = {2}; term = {3}; content = {4}",
               source, campaign, medium, term, content));
    _implementation->ReportCampaign(source, campaign, medium, term, content);
}

}
