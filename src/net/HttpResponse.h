#pragma once

#include "base/Exception.h"
#include "base/Ref.h"
#include "system/WebHeaders.h"

namespace vantrel {

class HttpCacheItem;

/// The result of an HTTP command: an answer or an exception. Each attempt has a new response.
class HttpResponse : public Object {
public:
    HttpResponse();
    ~HttpResponse() override;

    /// `headers` may be null if the answer isn't parsed.
    void InitHttpOnOk(int32_t code, const String& contentType, const String& characterSet, String data,
                      const WebHeaders* headers);
    void InitHttpOnOk(String data) { HttpData = std::move(data); }
    void InitHttpOnOkFromCache(const Ref<vantrel::HttpCacheItem>& cacheItem, String data);
    void InitHttpOnError(const ExceptionRef& e, const WebHeaders* headers, int64_t bytesRead);

    /// 0 if the server didn't answer.
    int32_t HttpCode = 0;
    /// Only set if the command has failed.
    WebHeaders HttpHeaders;
    /// The uncompressed body, or null if there is none.
    String HttpData;
    /// The content type without its parameters.
    String HttpContentType;
    String HttpCharset;
    /// The cached answer, if the command uses the cache.
    Ref<vantrel::HttpCacheItem> HttpCacheItem;
    /// The reason why the command has failed.
    ExceptionRef Exception;
    /// The number of received bytes of the body. Only set if the command has failed.
    int64_t BytesRead = 0;

protected:
    /// Called before the command is notified about the result. Not called if there are no headers.
    virtual void ProcessHeaders(const WebHeaders& headers) {}
};

}
