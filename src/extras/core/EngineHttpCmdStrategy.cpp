#include "extras/core/EngineHttpCmdStrategy.h"

#include "net/HttpCmd.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "net/web/WebHelper.h"
#include "system/Compression.h"

namespace vantrel {

/// Sends the request of the command. A command that already has its result, for example in a cache, needs no request
/// and finishes at once.
void EngineHttpCmdStrategy::Start() {
    try {
        RenewResponse();
        const bool hasResult = OnHttpStarting();
        if (!hasResult) return SendRequest();
        OnHttpOk(/*fromCommandCache=*/true);
    } catch (...) {
        return Fail(ExceptionRef::Current());
    }
    Finish();
}

void EngineHttpCmdStrategy::SendRequest() {
    _request->BuildRequest();
    const Ref<HttpCmd> held(&_cmd);
    WebHelper::SendRequest(
        _request->Url(), _request->HttpBody, _request->Headers(),
        [this, held](const String& data) { TakeAnswer(data); }, [this, held](const ExceptionRef& e) { Fail(e); });
}

/// Unpacks the response if it is compressed, and passes it to the command.
void EngineHttpCmdStrategy::TakeAnswer(const String& data) noexcept {
    constexpr std::string_view GZipMark = "\x1F\x8B\x08";
    try {
        Response->InitHttpOnOk(data.StartsWith(GZipMark) ? Unpack(data) : data);
        OnHttpOk(/*fromCommandCache=*/false);
    } catch (...) {
        return Fail(ExceptionRef::Current());
    }
    Finish();
}

void EngineHttpCmdStrategy::Fail(const ExceptionRef& e) noexcept {
    OnHttpError(e);
    Finish();
}

}
