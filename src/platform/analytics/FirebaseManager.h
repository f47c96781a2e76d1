#pragma once

#include <initializer_list>

#include "base/Object.h"
#include "base/String.h"
#include "base/Value.h"

namespace vantrel {

/// Calls the device's plugin for Firebase, an analytics service. `method` is the name of the plugin's method.
class IFirebase : public Interface {
public:
    virtual void Call(const char* method, std::initializer_list<Value> arguments) = 0;
};

class FirebaseAndroid : public Implements<Object, IFirebase> {
public:
    void Call(const char* method, std::initializer_list<Value> arguments) override;
};

/// An implementation of the analytics that sends nothing.
class FirebaseStub : public Implements<Object, IFirebase> {
public:
    void Call(const char*, std::initializer_list<Value>) override {}
};

class FirebaseAnalytics {
public:
    /// Returns the implementation for this game, which sends nothing.
    static Ref<IFirebase> Create() { return New<FirebaseStub>(); }
};

/// Reports the player's actions to the analytics. Use this interface only on the main thread. Exceptions of the
/// device's plugin are passed to the caller.
class IFirebaseManager : public Interface {
public:
    /// Starts the analytics. All calls before Init() are ignored, except for SetUserId(), which calls Init() itself.
    virtual void Init() = 0;
    virtual void LogEvent(const String& category, const String& eventName, const String& label, int64_t count) = 0;
    virtual void SetUserId(const String& id) = 0;
    virtual void LogScreen(const String& screenName) = 0;
    virtual void ReportCampaign(const String& source, const String& campaign, const String& medium, const String& term,
                                const String& content) = 0;
    virtual void TrackVirtualCurrency(const String& itemCategory, double value, int64_t itemId) = 0;
    virtual void LevelUp(int32_t level) = 0;
    virtual void TrackJoinGroup(int64_t allianceId) = 0;
    virtual void TrackTutorialComplete() = 0;
    virtual void LogQuestState(int32_t prototypeId) = 0;
};

class FirebaseManager : public Implements<Object, IFirebaseManager> {
public:
    explicit FirebaseManager(Ref<IFirebase> (*create)() = &FirebaseAnalytics::Create) : _create(create) {}

    void Init() override;
    void LogEvent(const String& category, const String& eventName, const String& label, int64_t count) override;
    void SetUserId(const String& id) override;
    void LogScreen(const String& screenName) override;
    void ReportCampaign(const String& source, const String& campaign, const String& medium, const String& term,
                        const String& content) override;
    void TrackVirtualCurrency(const String& itemCategory, double value, int64_t itemId) override;
    void LevelUp(int32_t level) override;
    void TrackJoinGroup(int64_t allianceId) override;
    void TrackTutorialComplete() override;
    void LogQuestState(int32_t prototypeId) override;

private:
    Ref<IFirebase> (*const _create)();
    Ref<IFirebase> _firebase;
    bool _isInitialized = false;
};

}
