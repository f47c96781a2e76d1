#include "extras/EngineHttpCmdStrategy.h"

#include "net/HttpCmd.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "net/web/WebHelper.h"
#include "system/Compression.h"

namespace vantrel {

/// Sends the request, unless the command already has the result and needs no request.
void EngineHttpCmdStrategy::Start() {
    try {
        RenewResponse();
        const bool isDone = OnHttpStarting();
        if (!isDone) return SendRequest();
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
