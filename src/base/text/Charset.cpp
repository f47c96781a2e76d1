/*
 * Turns bytes in a named character set into UTF-8 text without a byte-order mark. UTF-8 input
 * skips the conversion by ICU and isn't validated here.
 */
#include "base/text/Charset.h"

#include <unicode/ucnv.h>

#include "base/Exception.h"

namespace vantrel {

bool IsUtf8(const String& charset) noexcept {
    return String::IsNullOrEmpty(charset) || ucnv_compareNames(charset.CStr(), "UTF-8") == 0;
}

String DecodeText(std::string_view bytes, const String& charset) {
    if (IsUtf8(charset)) return bytes.starts_with(Utf8Mark) ? bytes.substr(Utf8Mark.size()) : bytes;

    const auto convert = [&](char* to, int32_t room, UErrorCode& error) {
        return ucnv_convert("UTF-8", charset.CStr(), to, room, bytes.data(), static_cast<int32_t>(bytes.size()),
                            &error);
    };
    // The first call only returns the size of the result.
    UErrorCode error = U_ZERO_ERROR;
    const int32_t size = convert(nullptr, 0, error);
    // A buffer overflow is expected here, because the first call has no room to write.
    if (error != U_BUFFER_OVERFLOW_ERROR && U_FAILURE(error))
        throw ArgumentException("'" + charset + "' is not a supported character set");
    std::string text(static_cast<size_t>(size), '\0');
    // ICU functions do nothing if they are passed an error code that already reports a failure, so
    // reset it.
    error = U_ZERO_ERROR;
    convert(text.data(), size, error);
    return text.starts_with(Utf8Mark) ? String(std::string_view(text).substr(Utf8Mark.size())) : String(text);
}

}
