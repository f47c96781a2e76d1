#pragma once

#include <atomic>

#include "base/Exception.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// What the crash reports of this device tell beside the crash: the last lines of the log, errors that were survived,
/// and who played. On the main thread.
class ICrashlyticsManager : public Interface {
public:
    virtual void Init() = 0;
    /// False until the device's reporter is ready, and for ever where there is none. Calls are dropped meanwhile.
    virtual bool IsReady() const noexcept = 0;
    virtual void Log(const String& message) = 0;
    virtual void LogException(const ExceptionRef& exception) = 0;
    virtual void SetKeyValue(const String& key, const String& value) = 0;
    virtual void SetUserId(const String& id) = 0;
};

/// Hands all of it to the device's crash reporter, without the values in the queries of addresses: the reports leave
/// the device.
class CrashlyticsManager : public Implements<Object, ICrashlyticsManager> {
public:
    void Init() override;
    bool IsReady() const noexcept override { return _isReady; }
    void Log(const String& message) override;
    void LogException(const ExceptionRef& exception) override;
    void SetKeyValue(const String& key, const String& value) override;
    void SetUserId(const String& id) override;

private:
    std::atomic<bool> _isReady = false;
};

}
