#pragma once

#include <mutex>

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class HttpResponse;

/// The cached response of one URL. The body of the response is stored in a file.
class HttpCacheItem : public Object {
public:
    HttpCacheItem(String url, String dataFilePath) : Url(std::move(url)), DataFilePath(std::move(dataFilePath)) {}

    const String Url;
    const String DataFilePath;

    String ContentType() const;
    String Charset() const;
    /// Returns false if no response was stored yet.
    bool SavedToFile() const;

    void Write(const HttpResponse& response);
    /// Copies the cached response to `response`. Throws if the file doesn't exist any more.
    void Read(HttpResponse& response);
    void Delete();

private:
    mutable std::mutex _mutex;
    String _contentType;
    String _charset;
    bool _savedToFile = false;
};

/// Caches responses by their URL, for commands that use SetUseHttpCache(). The cache is empty again after a restart.
class HttpCache {
public:
    /// Sets the folder for the files. By default they are in the cache folder.
    static void SetTempFolderPath(String folder);
    /// Returns the entry of a URL, and creates it if necessary.
    static Ref<HttpCacheItem> Get(const String& key);
    static String GenerateFileName(const String& folder);
    static void Clear();
};

}
