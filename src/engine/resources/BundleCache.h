#pragma once

#include <atomic>

#include "engine/resources/ContentBundle.h"

namespace vantrel {

class WebRequest;

/// A content bundle that is being read from the device or downloaded.
class BundleDownload final : public AsyncOperation {
public:
    float Progress() const noexcept override;
    /// The reason why there is no bundle. Empty if there was no error.
    const String& Error() const noexcept { return _error; }
    /// The open bundle. Null until it has been loaded without an error.
    const Ref<ContentBundle>& Bundle() const noexcept { return _bundle; }
    /// Stops loading. A bundle that was already loaded stays open.
    void Dispose();

private:
    friend class BundleCache;

    void FinishDownload(const Ref<ContentBundle>& bundle, const String& error);

    String _error;
    Ref<ContentBundle> _bundle;
    Ref<WebRequest> _request;
    std::atomic<int64_t> _size = 0;
};

struct BundleAddress {
    String Url;
    int32_t Version = 0;
};

/// Stores downloaded bundles on the device. The operating system can delete them at any time.
///
/// The addresses come from the server. A harmful address could contain "../" to overwrite another file on the device.
/// So the name of the stored file is only a hash of the address and the version.
class BundleCache {
public:
    static bool IsCached(const BundleAddress& address);
    /// Opens the stored bundle. Downloads and stores it if there is none or if the file is damaged.
    static Ref<BundleDownload> Load(const BundleAddress& address);
    /// Deletes all stored bundles except those with these addresses. This removes old versions, for example.
    static void KeepOnly(const List<BundleAddress>& addresses);

private:
    static void Download(const Ref<BundleDownload>& download, const String& url, const String& path);
    static void FinishDownload(const Ref<BundleDownload>& download, const Ref<ContentBundle>& bundle,
                               const String& error);
};

}
