#pragma once

#include <atomic>

#include "base/Exception.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Adds information to the device's crash reports: the last lines of the log, errors that didn't end the program, and
/// the player. Use this interface only on the main thread.
class ICrashlyticsManager : public Interface {
public:
    virtual void Init() = 0;
    /// Returns false until the device's crash reporter is ready. Calls of other functions are ignored until then.
    /// Always returns false if the device has no crash reporter.
    virtual bool IsReady() const noexcept = 0;
    virtual void Log(const String& message) = 0;
    virtual void LogException(const ExceptionRef& exception) = 0;
    virtual void SetKeyValue(const String& key, const String& value) = 0;
    virtual void SetUserId(const String& id) = 0;
};

/// Passes the information to the device's crash reporter. Removes the values of URL parameters, because the reports
/// leave the device.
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
