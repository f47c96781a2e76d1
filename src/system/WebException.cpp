/*
 * Defines these members where `WebResponse` is a complete type, since the header only declares it
 * but stores a `Ref` to it.
 */
#include "system/WebException.h"

#include "system/Web.h"

namespace vantrel {

WebException::WebException(String message, WebExceptionStatus status, ExceptionRef inner, Ref<WebResponse> response)
    : Exception(std::move(message), std::move(inner)), _status(status), _response(std::move(response)) {}

WebException::WebException(const WebException&) = default;
WebException::~WebException() = default;

}
