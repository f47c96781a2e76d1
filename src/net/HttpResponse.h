#pragma once

#include "base/Exception.h"
#include "base/Ref.h"
#include "system/WebHeaders.h"

namespace vantrel {

class HttpCacheItem;

/// The result of an HTTP command: the server's response or an exception. Each attempt has its own object.
class HttpResponse : public Object {
public:
    HttpResponse();
    ~HttpResponse() override;

    /// Stores the response of the server. `headers` may be null if they aren't needed.
    void InitHttpOnOk(int32_t code, const String& contentType, const String& characterSet, String data,
                      const WebHeaders* headers);
    void InitHttpOnOk(String data) { HttpData = std::move(data); }
    void InitHttpOnOkFromCache(const Ref<vantrel::HttpCacheItem>& cacheItem, String data);
    void InitHttpOnError(const ExceptionRef& e, const WebHeaders* headers, int64_t bytesRead);

    /// The HTTP status, or 0 if the server didn't respond.
    int32_t HttpCode = 0;
    /// The headers of the response. Only set if the command has failed.
    WebHeaders HttpHeaders;
    /// The uncompressed body of the response, or null if there is none.
    String HttpData;
    /// The content type without its parameters, for example "text/html" for "text/html; charset=utf-8".
    String HttpContentType;
    String HttpCharset;
    /// The cached response, if the command uses the cache.
    Ref<vantrel::HttpCacheItem> HttpCacheItem;
    /// The reason why the command has failed.
    ExceptionRef Exception;
    /// The number of received bytes of the body. Only set if the command has failed.
    int64_t BytesRead = 0;
    /// True if the request was repeated. The server may then have sent its stored response to an earlier attempt.
    bool IsRepeated = false;

protected:
    /// Subclasses can read the headers of the server's response here. Called before the command is notified about the
    /// result. Not called if the response comes from the cache, or if none has arrived.
    virtual void ProcessHeaders(const WebHeaders& headers) {}
};

}
