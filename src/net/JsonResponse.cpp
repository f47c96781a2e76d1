/*
 * Decodes the body of a response, separates the server's faults from results, and parses the JSON.
 * ThrowIfResultIsLost() needs the `FaultDto` that TryTakeFault() sets, and ParseJson() reads the
 * `Json` that Accept() or TryTakeFault() has stored.
 */
#include "net/JsonResponse.h"

#include "base/text/Utf16.h"
#include "core/LogManager.h"
#include "json/JsonException.h"
#include "json/JsonMain.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ResponseReader.h"

namespace vantrel {

static constinit Logger Log("JsonResponse");

String JsonResponse::ReadBody() const {
    if (HttpData.IsNull()) throw vantrel::Exception("Response JSON is null");
    return ResponseReader(HttpData, HttpCharset).Json();
}

bool JsonResponse::TryTakeFault(const String& text) {
    // No valid JSON starts with "e", so this mark can't be confused with a result.
    if (!text.StartsWith("e")) return false;
    Json = text.Substring(1);
    FaultDto = JsonMain::FromJsonStr<vantrel::FaultDto>(Json);
    return true;
}

void JsonResponse::ThrowIfResultIsLost() const {
    // The strategy's HandleException() looks for this exception type and code to count lost
    // results. Other faults pass without an exception.
    if (FaultDto->ErrorCode() == ErrorCode::NoResponseInCache)
        throw ClientLogicException(FaultDto->ErrorCode(), FaultDto->Message);
}

void JsonResponse::Accept(String json) {
    Json = std::move(json);
    OnJsonOk();
}

/// If the JSON is invalid, logs its start, unless it is private.
void JsonResponse::ParseJson(const TypeInfo& type, void* to) const {
    try {
        JsonCore::DeserializeStr(Json, type, to);
    } catch (const std::exception&) {
        const auto failure = ExceptionRef::Current();
        Log.Warn(Format("Failed to parse Response JSON to {0}: {1}", type.Name(),
                        IsSecret() ? String("...") : Utf16::Abbreviated(Json, 64)),
                 failure);
        // The message names only the type, and the cause is attached.
        throw JsonException("Failed to parse Response JSON to " + type.Name(), failure);
    }
}

}
