#include "engine/resources/BundleCache.h"

#include "base/Exception.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "engine/FrameQueue.h"
#include "system/Digest.h"
#include "system/Files.h"
#include "system/System.h"
#include "system/Threads.h"
#include "system/Web.h"

namespace vantrel {

static constinit Logger Log("BundleCache");

static String PathOf(const String& url, int32_t version) {
    const auto digest = DigestHex(DigestKind::Sha512, Format("{0}\n{1}", version, url));
    return String::Concat({System::Files().CacheFolder(), "/bundles/", digest.View().substr(0, 64)});
}

float BundleDownload::Progress() const noexcept {
    if (IsDone()) return 1;
    const auto size = _size.load();
    return _request && size > 0 ? static_cast<float>(_request->BytesReceived) / static_cast<float>(size) : 0;
}

void BundleDownload::Dispose() {
    if (IsDone()) return;
    if (const auto request = std::exchange(_request, nullptr)) System::Web().Abort(request);
    _error = "Disposed";
    Finish();
}

void BundleDownload::Arrive(const Ref<ContentBundle>& bundle, const String& error) {
    if (IsDone()) return;
    _request = nullptr;  // each holds the other
    _bundle = bundle;
    _error = error;
    if (bundle) bundle->Open();
    Finish();
}

bool BundleCache::IsCached(const String& url, int32_t version) { return System::Files().Exists(PathOf(url, version)); }

void BundleCache::Arrive(const Ref<BundleDownload>& download, const Ref<ContentBundle>& bundle, const String& error) {
    FrameQueue::Add([=] { download->Arrive(bundle, error); });
}

Ref<BundleDownload> BundleCache::Load(const String& url, int32_t version) {
    const auto download = New<BundleDownload>();
    const auto path = PathOf(url, version);
    if (!System::Files().Exists(path)) {
        Download(download, url, path);
        return download;
    }
    System::Threads().Run([=] {
        try {
            Arrive(download, ContentBundle::Read(System::Files().Read(path)), nullptr);
        } catch (...) {
            // Emptied meanwhile or damaged: as if it had never been there.
            Log.Warn("A stored bundle can't be read", ExceptionRef::Current());
            FrameQueue::Add([=] {
                System::Files().Delete(path);
                if (!download->IsDone()) Download(download, url, path);
            });
        }
    });
    return download;
}

void BundleCache::Download(const Ref<BundleDownload>& download, const String& url, const String& path) {
    const auto request = New<WebRequest>();
    request->Url = url;
    request->OnResponse = [download](const Ref<WebResponse>& response) { download->_size = response->ContentLength; };
    request->OnFinished = [=](const Ref<WebResponse>& response, const ExceptionRef& failure) {
        if (failure) return Arrive(download, nullptr, failure->Message());
        try {
            const auto bundle = ContentBundle::Read(response->Body);
            bundle->Check();  // what is stored is never asked for again
            try {
                System::Files().Write(path, response->Body);
            } catch (...) {
                Log.Warn("A bundle can't be stored", ExceptionRef::Current());
            }
            Arrive(download, bundle, nullptr);
        } catch (const Exception& e) {
            Arrive(download, nullptr, e.Message());
        }
    };
    download->_request = request;
    System::Web().Send(request);
}

}
