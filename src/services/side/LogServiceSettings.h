#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The settings of the service that receives the client's log. The sign-in sends them.
class LogServiceSettings : public Object {
    VANTREL_OBJECT(LogServiceSettings)
    String ServiceUrl;
    /// The client requests these URLs to find the cause of network problems.
    List<String> NetworkTestUrls;
    bool StackTraceEnabled = false;

    bool IsEnabled() const noexcept { return !ServiceUrl.IsNull(); }

    /// Reads the settings from the parameters of the sign-in ("logService:{...}"). If they are missing, the service is
    /// disabled.
    static Ref<LogServiceSettings> Create(const List<String>& signInParameters);
};

}
