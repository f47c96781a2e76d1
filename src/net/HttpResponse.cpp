/*
 * Fills the result of one attempt from the server's answer, from the cache or from an error. If
 * the command fails on an answer that is already stored here, the error is added to it: the body
 * stays, but the status is overwritten.
 */
#include "net/HttpResponse.h"

#include "net/HttpCache.h"
#include "system/Web.h"
#include "system/WebException.h"

namespace vantrel {

HttpResponse::HttpResponse() = default;
HttpResponse::~HttpResponse() = default;

/// If `characterSet` is missing, takes it from a content type such as "text/html; charset=utf-8".
void HttpResponse::InitHttpOnOk(int32_t code, const String& contentType, const String& characterSet, String data,
                                const WebHeaders* headers) {
    HttpCode = code;
    HttpData = std::move(data);
    // An override can already read the status and the body, but not yet the content type and
    // charset.
    if (headers) ProcessHeaders(*headers);
    if (HttpData.IsNull()) return;

    const auto type = contentType.ViewOrEmpty();
    // For "text/html; charset=utf-8", find() returns 9, which leaves "text/html". Without a
    // semicolon it returns npos, and substr() takes the whole text.
    HttpContentType = String::IsNullOrEmpty(contentType) ? contentType : String(type.substr(0, type.find(';')));
    HttpCharset = characterSet;
    constexpr std::string_view CharsetKey = "charset=";
    if (const auto at = type.find(CharsetKey); at != type.npos && String::IsNullOrEmpty(characterSet)) {
        const auto rest = type.substr(at + CharsetKey.size());
        HttpCharset = rest.substr(0, rest.find_first_of(" \";"));
    }
}

void HttpResponse::InitHttpOnOkFromCache(const Ref<vantrel::HttpCacheItem>& cacheItem, String data) {
    // HttpWebRequestCmdStrategy only caches answers with this status.
    HttpCode = 200;
    HttpData = std::move(data);
    HttpContentType = cacheItem->ContentType();
    HttpCharset = cacheItem->Charset();
    HttpCacheItem = cacheItem;
}

/// Stores why the command has failed. `headers` is null if no response has arrived.
void HttpResponse::InitHttpOnError(const ExceptionRef& e, const WebHeaders* headers, int64_t bytesRead) {
    const auto* web = e.As<WebException>();
    // 0 also for exceptions of other types, such as a parse error.
    HttpCode = web && web->Response() ? web->Response()->StatusCode : 0;
    if (headers) {
        ProcessHeaders(*headers);
        HttpHeaders = *headers;
    }
    Exception = e;
    BytesRead = bytesRead;
}

}
