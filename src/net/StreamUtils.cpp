#include "net/StreamUtils.h"

#include "base/Exception.h"
#include "base/text/Format.h"

namespace vantrel {

StreamEncodingType StreamUtils::GetEncodingType(const String& contentEncoding) {
    if (String::IsNullOrEmpty(contentEncoding)) return StreamEncodingType::NoEncoding;
    if (contentEncoding == "gzip") return StreamEncodingType::GZip;
    throw InvalidOperationException(Format("Unknown encoding type {0}", contentEncoding));
}

}
