#pragma once

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Exception.h"
#include "json/JsonMain.h"

namespace vantrel {

/// Plain downloads with callbacks, for the main thread. One of the two handlers is always called, in a later frame.
class WebHelper {
public:
    using ErrorHandler = Action<const ExceptionRef&>;

    /// Asks the platform to open an address, in the browser or the store. Absent ones and those of other kinds aren't.
    static void OpenUrl(const String& url, Action<> onFailed = nullptr);

    /// Gives the handler the bytes.
    static void SendRequest(const String& url, Action<const String&> onOk, ErrorHandler onError);
    /// A post. It fails with an `EngineWebException`.
    static void SendRequest(const String& url, const String& body, const Dictionary<String, String>& headers,
                            Action<const String&> onOk, ErrorHandler onError);

    /// Gives the handler the record that the answer's JSON holds.
    template <class T>
    static void SendRequest(const String& url, Action<const Held<T>&> onOk, const ErrorHandler& onError) {
        SendRequest(url, Parsed<T>(std::move(onOk), onError), onError);
    }
    template <class T>
    static void SendRequest(const String& url, const String& body, const Dictionary<String, String>& headers,
                            Action<const Held<T>&> onOk, const ErrorHandler& onError) {
        SendRequest(url, body, headers, Parsed<T>(std::move(onOk), onError), onError);
    }

    /// Gives an image as the bytes of its file. With the cache, one that was downloaded before comes from there, at
    /// once and for good.
    static void DownloadImage(const String& url, Action<const String&> onOk,
                              Action<const String& /*url*/, const String& /*error*/> onError, bool useCache);

private:
    template <class T>
    static Action<const String&> Parsed(Action<const Held<T>&> onOk, const ErrorHandler& onError) {
        return [onOk = std::move(onOk), onError](const String& text) {
            Held<T> result{};
            if (TryParse(text, *TypeOf<T>, &result, onError)) onOk.SafeInvoke(result);
        };
    }
    static bool TryParse(const String& text, const TypeInfo& type, void* to, const ErrorHandler& onError);
};

}
