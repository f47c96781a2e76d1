#pragma once

#include <mutex>

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class HttpResponse;

/// The answer from one address, kept in a file.
class HttpCacheItem : public Object {
public:
    HttpCacheItem(String url, String dataFilePath) : Url(std::move(url)), DataFilePath(std::move(dataFilePath)) {}

    const String Url;
    const String DataFilePath;

    String ContentType() const;
    String Charset() const;
    /// False until an answer was written.
    bool SavedToFile() const;

    void Write(const HttpResponse& response);
    /// Throws when the file is gone.
    void Read(HttpResponse& response);
    void Delete();

private:
    mutable std::mutex _mutex;
    String _contentType;
    String _charset;
    bool _savedToFile = false;
};

/// Answers by address, for the commands that ask for it. The index is lost with the program, and the files with the
/// device's temporary folder.
class HttpCache {
public:
    /// Where the files go; without it, into the folder for caches.
    static void SetTempFolderPath(String folder);
    /// The item for an address, made if there is none.
    static Ref<HttpCacheItem> Get(const String& key);
    static String GenerateFileName(const String& folder);
    static void Clear();
};

}
