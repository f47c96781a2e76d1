#pragma once

#include <string_view>

#include "base/Enum.h"
#include "base/String.h"

namespace vantrel {

VANTREL_ENUM(DigestKind, uint8_t, Md5, Sha1, Sha512)

/// Computes a hash of data that arrives in pieces.
class Digest {
public:
    explicit Digest(DigestKind kind);
    ~Digest();
    Digest(const Digest&) = delete;
    Digest& operator=(const Digest&) = delete;

    Digest& Add(std::string_view data);
    /// Returns the hash as bytes. Can only be called once.
    String Finish();

private:
    void* _context;
};

/// Returns the hash as hexadecimal digits in lower case: `DigestHex(DigestKind::Md5, text)`.
String DigestHex(DigestKind kind, std::string_view data);
String ToHex(std::string_view bytes);

}
