#pragma once

#include "core/AppModel.h"
#include "core/AppModelOf.h"
#include "core/Guarded.h"
#include "json/JsonMain.h"
#include "platform/social/FacebookPluginWrapper.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"

/// \file
/// What the source files of the commands to the network share.

namespace vantrel {

inline Ref<FacebookPluginWrapper> FacebookPlugin() { return AppModelOf<FacebookPluginWrapper>::Impl(); }
inline FacebookManager& Facebook() { return *AppModel::Social().Facebook; }

/// Calls the network's library. What that throws is logged, and `error` gets its message.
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

/// Logs what became of a call. False when the answer tells an error.
bool CheckAnswer(const char* action, const String& error, const String& answer);

/// The record stays absent when the answer is empty or can't be read. False when it tells an error.
template <class T>
bool TryRead(const FbGraphResult& result, const char* action, Held<T>& record) {
    if (!CheckAnswer(action, result.Error, result.RawResult)) return false;
    Guarded(Logger("FacebookAnswer"), "Failed to parse responce",
            [&] { record = JsonMain::FromJsonStr<T>(result.RawResult); });
    return true;
}

}
