#pragma once

#include "base/Dictionary.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Tells the attribution service, which knows from where players came, what they did later.
class IAdjustManager : public Interface {
public:
    virtual void Initialize() = 0;
    /// The parameters may be absent.
    virtual void TrackEvent(const String& eventToken, const Dictionary<String, String>& callbackParameters) = 0;
    /// Under which the service knows an event; absent for an unknown one.
    virtual String GetToken(const String& name) = 0;
};

/// This game has no such service.
class StubAdjustManager : public Implements<Object, IAdjustManager> {
public:
    void Initialize() override {}
    void TrackEvent(const String&, const Dictionary<String, String>&) override {}
    String GetToken(const String&) override { return ""; }
};

}
