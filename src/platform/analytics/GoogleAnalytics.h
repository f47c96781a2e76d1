#pragma once

#include "base/Object.h"
#include "base/String.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

class IGoogleAnalytics : public Interface {
public:
    virtual void Init() = 0;
    virtual void LogEvent(const String& category, const String& eventName, const String& label, int64_t count) = 0;
    virtual void LogScreen(const String& screenName) = 0;
    virtual void ReportCampaign(const String& source, const String& campaign, const String& medium, const String& term,
                                const String& content) = 0;
};

/// The code that identifies this build to the analytics service: data/Config/GoogleAnalyticsConfig.json.
class GoogleAnalyticsConfig : public ProjectConfigurationObject<GoogleAnalyticsConfig> {
    VANTREL_OBJECT(GoogleAnalyticsConfig)
    String GoogleAnalyticsCode = "";
};

/// Passes all calls to the device's plugin for the analytics.
class GoogleAnalyticsAndroid : public Implements<Object, IGoogleAnalytics> {
public:
    void Init() override;
    void LogEvent(const String& category, const String& eventName, const String& label, int64_t count) override;
    void LogScreen(const String& screenName) override;
    void ReportCampaign(const String& source, const String& campaign, const String& medium, const String& term,
                        const String& content) override;
};

/// Reports screens and events to Google Analytics through `implementation`. If it is null, nothing is reported. This is
/// so in this game. Calls before Init() are ignored. Use this class only on the main thread. Exceptions of the device's
/// plugin are passed to the caller.
class GoogleAnalyticsWrapper : public Implements<Object, IGoogleAnalytics> {
public:
    explicit GoogleAnalyticsWrapper(Ref<IGoogleAnalytics> implementation = nullptr)
        : _implementation(std::move(implementation)) {}

    void Init() override;
    void LogEvent(const String& category, const String& eventName, const String& label, int64_t count) override;
    void LogScreen(const String& screenName) override;
    void ReportCampaign(const String& source, const String& campaign, const String& medium, const String& term,
                        const String& content) override;

private:
    const Ref<IGoogleAnalytics> _implementation;
    bool _isInitialized = false;
};

}
