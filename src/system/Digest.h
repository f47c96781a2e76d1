#pragma once

#include <cstdint>
#include <string_view>

#include "base/String.h"

namespace vantrel {

enum class DigestKind : uint8_t { Md5, Sha1, Sha256, Sha512 };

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

// In lower-case hexadecimal digits.
String Md5Hex(std::string_view data);
String Sha1Hex(std::string_view data);
String Sha512Hex(std::string_view data);
String ToHex(std::string_view bytes);

}
