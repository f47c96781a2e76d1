#pragma once

#include "core/AppModel.h"
#include "core/Guarded.h"
#include "core/Locator.h"
#include "json/JsonMain.h"
#include "platform/social/FacebookPluginWrapper.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"

/// \file
/// Helper functions for the commands to Facebook.

namespace vantrel {

inline Ref<FacebookPluginWrapper> FacebookPlugin() { return Service<FacebookPluginWrapper>(); }
inline FacebookManager& Facebook() { return *AppModel::Social().Facebook; }

/// Calls `work` with the Facebook plugin. If this throws an exception, logs it, stores its message in `error` and
/// returns false.
template <class Work>
bool TryCall(const ILog& log, const char* failure, String& error, Work&& work) {
    try {
        work(*FacebookPlugin());
        return true;
    } catch (const std::exception&) {
        const auto e = ExceptionRef::Current();
        log.Error(failure, e);
        error = e->Message();
        return false;
    }
}

/// Logs the result of a call. Returns false if it is an error.
bool CheckAnswer(const char* action, const String& error, const String& answer);

/// Parses a response of Facebook and stores the result in `record`. Returns false only if Facebook has reported an
/// error. If the response is empty or can't be parsed, returns true, but leaves `record` null. So check `record` too.
template <class T>
bool TryRead(const FbGraphResult& result, const char* action, Held<T>& record) {
    if (!CheckAnswer(action, result.Error, result.RawResult)) return false;
    Guarded(Logger("FacebookAnswer"), "Failed to parse responce",
            [&] { record = JsonMain::FromJsonStr<T>(result.RawResult); });
    return true;
}

}
