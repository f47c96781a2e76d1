/*
 * Turns an exception into a fault with a numeric code and a message, and formats faults as text.
 * The code comes from the type of the exception.
 */
#include "net/FaultDto.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "net/ClientLogicException.h"
#include "net/web/EngineWebException.h"

namespace vantrel {

VANTREL_TYPE(FaultDto, Object,
    FIELD(Code, "c"),
    FIELD(Message, "m"))

FaultDto::FaultDto() noexcept = default;
FaultDto::FaultDto(int32_t code) noexcept : Code(code) {}
// `exception` must not be null, because its message is read at once.
FaultDto::FaultDto(const ExceptionRef& exception, Ref<vantrel::LogCommandResult> logResult)
    : Message(exception->Message()), Exception(exception), LogResult(std::move(logResult)) {
    // Logic codes and web status codes share one field. With other exceptions, Code stays 0.
    if (const auto* logic = exception.As<ClientLogicException>()) Code = static_cast<int32_t>(logic->Code);
    if (const auto* web = exception.As<EngineWebException>()) Code = web->StatusCode;
}
FaultDto::~FaultDto() = default;

String FaultDto::ToString() const {
    // Without an exception there is no type or stack to print, so the text ends after the message.
    if (!Exception) return Format("Code {0}: {1}", Code, Message);
    return Format("Code {0}: {1}\n{2}\n{3}", Code, Message, Exception->TypeName(), Exception->StackText());
}

}
