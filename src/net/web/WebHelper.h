#pragma once

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Exception.h"
#include "json/JsonMain.h"

namespace vantrel {

/// Downloads data and images. Can only be used on the main thread. Each download calls either `onOk` or `onError` in a
/// later frame. Only DownloadImage() can call `onOk` at once, if the image is in the cache.
class WebHelper {
public:
    using ErrorHandler = Action<const ExceptionRef&>;

    /// Opens a URL in the browser or the app store. Only URLs that begin with "http://", "https://" or "market://" are
    /// opened. Others are ignored. If no program can open the URL, calls `onFailed` on the main thread.
    static void OpenUrl(const String& url, Action<> onFailed = nullptr);

    /// Downloads from a URL and passes the received bytes to `onOk`.
    static void SendRequest(const String& url, Action<const String&> onOk, ErrorHandler onError);
    /// Sends a POST request. If it fails, the exception is an `EngineWebException`. `body` and `headers` can be null.
    static void SendRequest(const String& url, const String& body, const Dictionary<String, String>& headers,
                            Action<const String&> onOk, ErrorHandler onError);

    /// Downloads JSON from a URL, parses it and passes the record to `onOk`.
    template <class T>
    static void SendRequest(const String& url, Action<const Held<T>&> onOk, const ErrorHandler& onError) {
        SendRequest(url, Parsed<T>(std::move(onOk), onError), onError);
    }
    template <class T>
    static void SendRequest(const String& url, const String& body, const Dictionary<String, String>& headers,
                            Action<const Held<T>&> onOk, const ErrorHandler& onError) {
        SendRequest(url, body, headers, Parsed<T>(std::move(onOk), onError), onError);
    }

    /// Downloads an image and passes the bytes of its file to the handler. With `useCache`, images that were downloaded
    /// before are loaded from the disk. They never expire.
    static void DownloadImage(const String& url, Action<const String&> onOk,
                              Action<const String& /*url*/, const String& /*error*/> onError, bool useCache);

private:
    /// Returns a callback that parses a JSON response and passes the result to `onOk`.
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
