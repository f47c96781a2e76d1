#include "net/web/WebHelper.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>

#include "base/Exception.h"
#include "base/text/Url.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "net/web/EngineWebException.h"
#include "net/web/Loader.h"
#include "system/Digest.h"
#include "system/Files.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {

static constinit Logger Log("WebHelper");

void WebHelper::OpenUrl(const String& url, Action<> onFailed) {
    // Some URLs come from servers. Allow only these schemes, because a URL with another scheme could open a file or
    // start a program.
    const auto scheme = url.ViewOrEmpty().substr(0, url.ViewOrEmpty().find("://"));
    constexpr std::string_view Allowed[] = {"http", "https", "market"};
    if (!std::ranges::any_of(Allowed, [&](auto allowed) { return String::EqualsIgnoreCase(scheme, allowed); }))
        return Log.WarnFormat("This isn't opened: {0}", HideQueryValues(url));
    System::Threads().Run([url, onFailed] {
        const char* const arguments[] = {"xdg-open", url.CStr(), nullptr};
        pid_t process;
        const int error =
            posix_spawnp(&process, arguments[0], nullptr, nullptr, const_cast<char* const*>(arguments), environ);
        int status = error;
        if (!error) waitpid(process, &status, 0);
        const bool isOpened = status == 0;
        if (isOpened) return;
        Log.WarnFormat("OpenUrl: xdg-open failed with {0}", status);
        if (onFailed) MainThread::Enqueue("WebHelper.OpenUrl", onFailed);
    });
}

static void Load(const Ref<Download>& download, Action<const String&> onOk, Loader::Handler onError) {
    Loader::Load(
        download, [onOk = std::move(onOk)](const Ref<Download>& ended) { onOk.SafeInvoke(ended->Data); },
        std::move(onError));
}

void WebHelper::SendRequest(const String& url, Action<const String&> onOk, ErrorHandler onError) {
    Load(New<Download>(url), std::move(onOk),
         [onError = std::move(onError)](const Ref<Download>& ended) { onError.SafeInvoke(ended->Failure); });
}

void WebHelper::SendRequest(const String& url, const String& body, const Dictionary<String, String>& headers,
                            Action<const String&> onOk, ErrorHandler onError) {
    const auto download = New<Download>(url);
    download->PostData = body.IsNull() ? "" : body;  // with null, this would be a GET request
    if (headers)
        for (const auto& [name, value] : headers) download->Headers.Add(name, value);
    Load(download, std::move(onOk), [=](const Ref<Download>& ended) {
        onError.SafeInvoke(ExceptionRef::Of(EngineWebException(body, headers, ended->Error(), ended->Failure)));
    });
}

/// Parses JSON and stores the result in `to`, a variable of the type `type`. If the JSON is invalid, calls `onError`
/// and returns false.
bool WebHelper::TryParse(const String& text, const TypeInfo& type, void* to, const ErrorHandler& onError) {
    try {
        JsonCore::DeserializeStr(text, type, to);
        return true;
    } catch (...) {
        onError.SafeInvoke(ExceptionRef::Current());
        return false;
    }
}

/// Returns the path where the image of a URL is cached. The file name is the hash of the URL. If it contained the URL
/// itself, a URL with "../" could select a file in another folder.
static String CachePath(const String& url) {
    return JoinPath(JoinPath(System::Files().DataFolder(), "images"), DigestHex(DigestKind::Sha512, url));
}

static String TryReadCached(const String& path) {
    try {
        if (System::Files().Exists(path)) return System::Files().Read(path);
    } catch (...) {
        Log.Warn("DownloadImage: reading the cache", ExceptionRef::Current());
    }
    return nullptr;
}

void WebHelper::DownloadImage(const String& url, Action<const String&> onOk,
                              Action<const String&, const String&> onError, bool useCache) {
    const auto path = useCache ? CachePath(url) : nullptr;
    if (useCache)
        if (const auto image = TryReadCached(path); !image.IsNull()) return onOk.SafeInvoke(image);
    Load(
        New<Download>(url),
        [=](const String& image) {
            try {
                if (useCache) System::Files().Write(path, image);
            } catch (...) {
                // The image was downloaded, so this error doesn't matter.
                Log.Warn("DownloadImage: writing the cache", ExceptionRef::Current());
            }
            onOk.SafeInvoke(image);
        },
        [=](const Ref<Download>& ended) { onError.SafeInvoke(ended->Url, ended->Error()); });
}

}
