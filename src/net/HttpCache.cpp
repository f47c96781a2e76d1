/*
 * Keeps one entry for each key in a table shared by the whole process. The bodies are in files,
 * while content type and charset are only in memory. Get() hands out an entry, Write() fills it
 * and Read() loads it into a response. One mutex protects the table and the folder, and each entry
 * has another for its own fields.
 */
#include "net/HttpCache.h"

#include "base/Dictionary.h"
#include "base/Guid.h"
#include "net/HttpResponse.h"
#include "system/Files.h"
#include "system/System.h"

namespace vantrel {

namespace {

struct Cache {
    std::mutex mutex;
    String folder;
    Dictionary<String, Ref<HttpCacheItem>> items = Dictionary<String, Ref<HttpCacheItem>>::New();
};

Cache& TheCache() {
    // The cache is never destroyed, so it can still be used while static objects are destroyed at
    // exit.
    static auto& cache = *new Cache();
    return cache;
}

}

String HttpCacheItem::ContentType() const {
    const std::lock_guard lock(_mutex);
    return _contentType;
}
String HttpCacheItem::Charset() const {
    const std::lock_guard lock(_mutex);
    return _charset;
}
bool HttpCacheItem::SavedToFile() const {
    const std::lock_guard lock(_mutex);
    return _savedToFile;
}

void HttpCacheItem::Write(const HttpResponse& response) {
    // The file is written before the flag is set. If writing throws, the flag and the other fields
    // keep their old values.
    System::Files().Write(DataFilePath, response.HttpData);
    const std::lock_guard lock(_mutex);
    _contentType = response.HttpContentType;
    _charset = response.HttpCharset;
    _savedToFile = true;
}

void HttpCacheItem::Read(HttpResponse& response) {
    if (!System::Files().Exists(DataFilePath)) throw InvalidOperationException("Cached file was not found");
    response.InitHttpOnOkFromCache(this, System::Files().Read(DataFilePath));
}

void HttpCacheItem::Delete() { System::Files().Delete(DataFilePath); }

void HttpCache::SetTempFolderPath(String folder) {
    // A new folder affects only entries created later, because each entry keeps its path.
    const std::lock_guard lock(TheCache().mutex);
    TheCache().folder = std::move(folder);
}

Ref<HttpCacheItem> HttpCache::Get(const String& key) {
    auto& cache = TheCache();
    // Search and insertion share one lock, so two threads that ask for the same new key get the
    // same entry.
    const std::lock_guard lock(cache.mutex);
    Ref<HttpCacheItem> item;
    if (!cache.items.TryGetValue(key, item)) {
        item = New<HttpCacheItem>(key, GenerateFileName(cache.folder));
        cache.items.Add(key, item);
    }
    return item;
}

String HttpCache::GenerateFileName(const String& folder) {
    // The name is random and doesn't depend on the key, so characters of a URL can't get into the
    // path.
    return JoinPath(String::IsNullOrEmpty(folder) ? System::Files().CacheFolder() : folder,
                    Guid::NewGuid().ToString("N") + ".tmp");
}

void HttpCache::Clear() {
    auto& cache = TheCache();
    const std::lock_guard lock(cache.mutex);
    // Callers may still hold these entries. Read() on one of them throws once its file is gone.
    for (const auto& [url, item] : cache.items) item->Delete();
    cache.items.Clear();
}

}
