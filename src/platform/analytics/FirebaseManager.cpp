/*
 * Passes analytics events to an IFirebase object, which the function given to the constructor
 * creates in Init(). Until that object exists, events are dropped, not stored for later. Each
 * report is a call with the name of a plugin method and its arguments in a fixed order. Most
 * reports are also logged first, so a log line shows an attempt and doesn't prove that anything
 * was sent: with FirebaseStub, the log looks the same.
 */
#include "platform/analytics/FirebaseManager.h"

#include "core/LogManager.h"
#include "core/device/AndroidCallsHelper.h"

namespace vantrel {

static constinit Logger Log("FirebaseManager");

// Finds the method by its name at run time. The compiler can't notice a misspelled name or wrong
// arguments.
void FirebaseAndroid::Call(const char* method, std::initializer_list<Value> arguments) {
    AndroidCallsHelper("com.orvandi.firebase.FirebaseHelper").CallStaticMethod(method, arguments);
}

void FirebaseManager::Init() {
    if (_isInitialized) return;
    _firebase = _create();
    // If no object was created, the flag stays false, so the next Init() tries again.
    if (!_firebase) return;
    _firebase->Call("Init", {});
    // Set only after the plugin's "Init" has returned. If that throws, a later Init() creates a
    // new object and repeats the call.
    _isInitialized = true;
}

void FirebaseManager::LogEvent(const String& category, const String& eventName, const String& label, int64_t count) {
    if (!_firebase) return;
    // This happens if the object was created but its "Init" call threw an exception.
    if (!_isInitialized) return Log.Warn("Firebase isn't inited. Event was not tracked");
    Log.Info("Firebase Track event: " + eventName);
    _firebase->Call("LogEventFirebase",
                    {Value::Of(category), Value::Of(eventName), Value::Of(label), Value::Of(count)});
}

// Can be the first call of all, because it starts the analytics itself. If they are already
// running, Init() returns at once.
void FirebaseManager::SetUserId(const String& id) {
    Init();
    if (!_firebase) return;
    Log.InfoFormat("SetUserId: {0}", id);
    _firebase->Call("SetUserIdFirebase", {Value::Of(id)});
}

void FirebaseManager::LogScreen(const String& screenName) {
    if (!_firebase) return;
    Log.Info("Firebase LogScreen: " + screenName);
    _firebase->Call("LogScreenFirebase", {Value::Of(screenName)});
}

// The plugin gets the five values by position, so their order must not change.
void FirebaseManager::ReportCampaign(const String& source, const String& campaign, const String& medium,
                                     const String& term, const String& content) {
    if (!_firebase) return;
    Log.InfoFormat("Firebase ReportCampaign: source = {0}; campaign = {1}; medium = {2}; term = {3}; content = {4}",
                   source, campaign, medium, term, content);
    _firebase->Call("ReportCampaignFirebase",
                    {Value::Of(source), Value::Of(campaign), Value::Of(medium), Value::Of(term), Value::Of(content)});
}

// The currency is fixed as "crystal"; callers choose only the category, the value and the item.
// Unlike the other reports, this one isn't logged.
void FirebaseManager::TrackVirtualCurrency(const String& itemCategory, double value, int64_t itemId) {
    if (_firebase)
        _firebase->Call("ReportVirtualCurrency",
                        {Value::Of(itemCategory), Value::Of("crystal"), Value::Of(value), Value::Of(itemId)});
}

void FirebaseManager::LevelUp(int32_t level) {
    if (!_firebase) return;
    Log.InfoFormat("Firebase LevelUp: level = {0};", level);
    _firebase->Call("LevelUp", {Value::Of(level)});
}

void FirebaseManager::TrackJoinGroup(int64_t allianceId) {
    if (!_firebase) return;
    Log.InfoFormat("Firebase TrackJoinGroup: allianceId = {0};", allianceId);
    _firebase->Call("TrackJoinGroup", {Value::Of(allianceId)});
}

void FirebaseManager::TrackTutorialComplete() {
    if (!_firebase) return;
    Log.Info("Firebase TrackTutorialComplete;");
    _firebase->Call("TrackTutorialComplete", {});
}

// Reports only completed quests, because the state is fixed. For the prototype 17, the plugin gets
// "quest_completed", "prototype_id" and 17.
void FirebaseManager::LogQuestState(int32_t prototypeId) {
    if (!_firebase) return;
    Log.InfoFormat("Firebase LogQuestState: prototypeId = {0};", prototypeId);
    _firebase->Call("TrackQuestState",
                    {Value::Of("quest_completed"), Value::Of("prototype_id"), Value::Of(prototypeId)});
}

}
