#pragma once

#include "base/Exception.h"
#include "base/Ref.h"
#include "system/WebHeaders.h"

namespace vantrel {

class HttpCacheItem;

/// What an HTTP command got: an answer, or the failure. Each attempt begins with a fresh one.
class HttpResponse : public Object {
public:
    HttpResponse();
    ~HttpResponse() override;

    /// `headers` may be null, for an answer that isn't read.
    void InitHttpOnOk(int32_t code, const String& contentType, const String& characterSet, String data,
                      const WebHeaders* headers);
    void InitHttpOnOk(String data) { HttpData = std::move(data); }
    void InitHttpOnOkFromCache(const Ref<vantrel::HttpCacheItem>& cacheItem, String data);
    void InitHttpOnError(const ExceptionRef& e, const WebHeaders* headers, int64_t bytesRead);

    /// 0 when the server didn't answer.
    int32_t HttpCode = 0;
    /// Only of a failed call.
    WebHeaders HttpHeaders;
    /// The body, unpacked; absent for an answer without one.
    String HttpData;
    /// Without parameters.
    String HttpContentType;
    String HttpCharset;
    /// Where the body is kept, if the command uses the cache.
    Ref<vantrel::HttpCacheItem> HttpCacheItem;
    /// Why the call failed.
    ExceptionRef Exception;
    /// Of a failed call: how much of the body came, as received.
    int64_t BytesRead = 0;

protected:
    /// Runs before the command hears of the answer or the failure, if headers came with it.
    virtual void ProcessHeaders(const WebHeaders& headers) {}
};

}
