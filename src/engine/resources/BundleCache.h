#pragma once

#include <atomic>

#include "engine/resources/ContentBundle.h"

namespace vantrel {

class WebRequest;

/// A content bundle on its way from the device or the server.
class BundleDownload final : public AsyncOperation {
public:
    float Progress() const noexcept override;
    /// Why there is no bundle; empty while all is well.
    const String& Error() const noexcept { return _error; }
    /// Open, once it is done without an error.
    const Ref<ContentBundle>& Bundle() const noexcept { return _bundle; }
    /// Gives it up. One that has arrived stays open.
    void Dispose();

private:
    friend class BundleCache;

    void Arrive(const Ref<ContentBundle>& bundle, const String& error);

    String _error;
    Ref<ContentBundle> _bundle;
    Ref<WebRequest> _request;
    std::atomic<int64_t> _size = 0;
};

struct BundleAddress {
    String Url;
    int32_t Version = 0;
};

/// Content bundles by address and version. They are kept among the files that may be emptied at any time, under
/// digests: no address can name a file.
class BundleCache {
public:
    static bool IsCached(const BundleAddress& address);
    /// Opens the stored one, or downloads and stores it.
    static Ref<BundleDownload> Load(const BundleAddress& address);
    /// Deletes all others, as those of earlier versions.
    static void KeepOnly(const List<BundleAddress>& addresses);

private:
    static void Download(const Ref<BundleDownload>& download, const String& url, const String& path);
    static void Arrive(const Ref<BundleDownload>& download, const Ref<ContentBundle>& bundle, const String& error);
};

}
