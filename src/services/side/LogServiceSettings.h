#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Where the client's log goes, as the sign-in tells it.
class LogServiceSettings : public Object {
    VANTREL_OBJECT(LogServiceSettings)
    String ServiceUrl;
    /// Called to find out what is wrong with the network.
    List<String> NetworkTestUrls;
    bool StackTraceEnabled = false;

    bool IsEnabled() const noexcept { return !ServiceUrl.IsNull(); }

    /// From the parameters of the sign-in ("logService:{...}"); disabled when they don't tell.
    static Ref<LogServiceSettings> Create(const List<String>& signInParameters);
};

}
