/*
 * Hashes data with OpenSSL in a context that lives from constructor to destructor. Add() can be
 * chained, as DigestHex() does, and the raw bytes from Finish() become text in ToHex().
 */
#include "system/Digest.h"

#include <openssl/evp.h>

#include "base/Exception.h"

namespace vantrel {

namespace {

EVP_MD_CTX* Context(void* context) { return static_cast<EVP_MD_CTX*>(context); }

/// Returns OpenSSL's implementation of the algorithm.
const EVP_MD* Algorithm(DigestKind kind) {
    switch (kind) {
    case DigestKind::Md5:
        return EVP_md5();
    case DigestKind::Sha1:
        return EVP_sha1();
    case DigestKind::Sha512:
        return EVP_sha512();
    }
    throw ArgumentException("kind");
}

}

Digest::Digest(DigestKind kind) : _context(EVP_MD_CTX_new()) {
    if (_context && EVP_DigestInit_ex(Context(_context), Algorithm(kind), nullptr) == 1) return;
    // The destructor doesn't run if the constructor throws, so free the context here. Null is
    // allowed.
    EVP_MD_CTX_free(Context(_context));
    throw NotSupportedException("The machine's cryptography lacks " + ToString(kind));
}

Digest::~Digest() { EVP_MD_CTX_free(Context(_context)); }

Digest& Digest::Add(std::string_view data) {
    EVP_DigestUpdate(Context(_context), data.data(), data.size());
    return *this;
}

String Digest::Finish() {
    unsigned char bytes[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    if (EVP_DigestFinal_ex(Context(_context), bytes, &size) != 1)
        throw InvalidOperationException("The digest was taken already");
    // Only the first `size` bytes are filled, for example 16 for MD5.
    return std::string_view(reinterpret_cast<const char*>(bytes), size);
}

String DigestHex(DigestKind kind, std::string_view data) { return ToHex(Digest(kind).Add(data).Finish()); }

String ToHex(std::string_view bytes) {
    return String::Build(bytes.size() * 2, [&](char* to) {
        // The cast keeps the index within 0 to 15 even if char is signed. The byte 0xAF gives
        // "af".
        for (const char c : bytes) {
            *to++ = "0123456789abcdef"[static_cast<uint8_t>(c) >> 4];
            *to++ = "0123456789abcdef"[static_cast<uint8_t>(c) & 15];
        }
    });
}

}
