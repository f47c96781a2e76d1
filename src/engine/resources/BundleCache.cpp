#include "engine/resources/BundleCache.h"

#include "base/Exception.h"
#include "base/HashSet.h"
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

static String Folder() { return System::Files().CacheFolder() + "/bundles"; }

/// Returns the name of the file in which a bundle is stored. The name is a hash of the version and the address. The
/// first 64 of its 128 characters are enough to give each bundle its own name.
static String FileOf(const BundleAddress& address) {
    return DigestHex(DigestKind::Sha512, Format("{0}\n{1}", address.Version, address.Url)).Remove(64);
}

static String PathOf(const BundleAddress& address) { return JoinPath(Folder(), FileOf(address)); }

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

/// Called when the download has ended. `bundle` is null if it has failed.
void BundleDownload::FinishDownload(const Ref<ContentBundle>& bundle, const String& error) {
    // Ignore the result if `Dispose` has cancelled the download in the meantime.
    if (IsDone()) return;
    // The request refers to this object in its callbacks. If this object also kept the request, neither of them would
    // ever be freed.
    _request = nullptr;
    _bundle = bundle;
    _error = error;
    if (bundle) bundle->Open();
    Finish();
}

bool BundleCache::IsCached(const BundleAddress& address) { return System::Files().Exists(PathOf(address)); }

void BundleCache::KeepOnly(const List<BundleAddress>& addresses) {
    const auto kept = addresses.Select(&FileOf).ToHashSet();
    for (const auto& file : System::Files().FilesIn(Folder()))
        if (!kept.Contains(file)) System::Files().Delete(JoinPath(Folder(), file));
}

/// Finishes the download on the main thread. Can be called on any thread.
void BundleCache::FinishDownload(const Ref<BundleDownload>& download, const Ref<ContentBundle>& bundle,
                                 const String& error) {
    FrameQueue::Add([=] { download->FinishDownload(bundle, error); });
}

Ref<BundleDownload> BundleCache::Load(const BundleAddress& address) {
    const auto download = New<BundleDownload>();
    const auto path = PathOf(address);
    const auto url = address.Url;
    if (!System::Files().Exists(path)) {
        Download(download, url, path);
        return download;
    }
    System::Threads().Run([=] {
        try {
            FinishDownload(download, ContentBundle::Read(System::Files().Read(path)), nullptr);
        } catch (...) {
            // The file is damaged, or the operating system has just deleted it. So download the bundle again.
            Log.Warn("A stored bundle can't be read", ExceptionRef::Current());
            FrameQueue::Add([=] {
                System::Files().Delete(path);
                if (!download->IsDone()) Download(download, url, path);
            });
        }
    });
    return download;
}

/// Downloads a bundle and stores it in the file `path` for the next start of the game. `download` gets the bundle or an
/// error.
void BundleCache::Download(const Ref<BundleDownload>& download, const String& url, const String& path) {
    const auto request = New<WebRequest>();
    request->Url = url;
    // The size is known before the content arrives. `Progress` compares it with the number of received bytes.
    request->OnResponse = [download](const Ref<WebResponse>& response) { download->_size = response->ContentLength; };
    // Called when the download has ended. Checks and stores the file, and then passes the bundle or an error to
    // `download`.
    request->OnFinished = [=](const Ref<WebResponse>& response, const ExceptionRef& failure) {
        if (failure) return FinishDownload(download, nullptr, failure->Message());
        try {
            const auto bundle = ContentBundle::Read(response->Body);
            bundle->Check();  // a damaged file must not be stored, because it would never be downloaded again
            try {
                System::Files().Write(path, response->Body);
            } catch (...) {
                // Storing has failed, for example because the disk is full. The bundle in memory can still be used
                // until the game ends, so `download` gets no error.
                Log.Warn("A bundle can't be stored", ExceptionRef::Current());
            }
            FinishDownload(download, bundle, nullptr);
        } catch (const Exception& e) {
            FinishDownload(download, nullptr, e.Message());
        }
    };
    download->_request = request;
    System::Web().Send(request);
}

}
