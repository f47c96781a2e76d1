#pragma once

#include "base/Dictionary.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Reports events to the attribution service, which finds out how players have found the game.
class IAdjustManager : public Interface {
public:
    virtual void Initialize() = 0;
    /// Reports an event. `eventToken` is the result of GetToken(). `callbackParameters` can be null.
    virtual void TrackEvent(const String& eventToken, const Dictionary<String, String>& callbackParameters) = 0;
    /// Returns the token by which the service identifies the event `name`, or null if there is no token for this event.
    virtual String GetToken(const String& name) = 0;
};

/// Does nothing, because this game has no attribution service.
class StubAdjustManager : public Implements<Object, IAdjustManager> {
public:
    void Initialize() override {}
    void TrackEvent(const String&, const Dictionary<String, String>&) override {}
    String GetToken(const String&) override { return ""; }
};

}
