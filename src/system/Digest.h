#pragma once

#include <string_view>

#include "base/Enum.h"
#include "base/String.h"

namespace vantrel {

VANTREL_ENUM(DigestKind, uint8_t, Md5, Sha1, Sha512)

/// Digest of data that comes in pieces.
class Digest {
public:
    explicit Digest(DigestKind kind);
    ~Digest();
    Digest(const Digest&) = delete;
    Digest& operator=(const Digest&) = delete;

    Digest& Add(std::string_view data);
    /// The raw bytes, once.
    String Finish();

private:
    void* _context;
};

/// The digest of data in lower-case hexadecimal digits: `DigestHex(DigestKind::Md5, text)`.
String DigestHex(DigestKind kind, std::string_view data);
String ToHex(std::string_view bytes);

}
