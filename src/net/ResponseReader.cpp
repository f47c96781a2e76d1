#include "net/ResponseReader.h"

#include "base/text/Charset.h"
#include "system/Digest.h"

namespace vantrel {

/// Splits the body of a response, such as `{...}!0a1b2c`, into its JSON and its signature.
ResponseReader::ResponseReader(std::string_view body, const String& charset) : _signature("") {
    String decoded;
    std::string_view text = body;
    if (!IsUtf8(charset))
        text = decoded = DecodeText(body, charset);
    else if (text.starts_with(Utf8Mark))
        text.remove_prefix(Utf8Mark.size());

    const size_t separator = text.rfind('!');
    const size_t jsonEnd = text.rfind('}');
    // A "!" before the last "}" belongs to a text in the JSON, as in `{"Text":"Hello!"}`. It doesn't begin a signature.
    const bool hasSignature =
        separator != std::string_view::npos && (jsonEnd == std::string_view::npos || jsonEnd < separator);
    if (hasSignature) {
        _signature = text.substr(separator + 1);
        text = text.substr(0, separator);
    }
    _json = text;
}

bool ResponseReader::IsValid(std::string_view preSeed, std::string_view postSeed) const {
    if (_signature.View().empty()) return false;
    return ToHex(Digest(DigestKind::Md5).Add(preSeed).Add(_json).Add(postSeed).Finish()) == _signature;
}

}
