#include "system/Vault.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <cstring>
#include <memory>
#include <string>

#include "base/Exception.h"
#include "base/text/Base64.h"
#include "system/FileAccess.h"
#include "system/Files.h"

namespace vantrel {

namespace {

// The encrypted text is Base64 of: a version mark, the nonce, the authentication tag, and the encrypted bytes.
constexpr char Mark = 1;
constexpr size_t NonceSize = 12, TagSize = 16, HeadSize = 1 + NonceSize + TagSize;

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

unsigned char* Bytes(std::string& text, size_t at = 0) { return reinterpret_cast<unsigned char*>(text.data() + at); }
const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

void Check(int result) {
    if (result != 1) throw InvalidOperationException("The machine's cryptography failed");
}

std::string RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    Check(RAND_bytes(Bytes(bytes), static_cast<int>(count)));
    return bytes;
}

}

/// Reads the key from its file. Creates a new key if the file is missing or damaged.
Vault::Vault(const String& keyPath) {
    std::string key;
    try {
        key = ReadFile(keyPath);
        if (key.size() != sizeof _key) WriteFile(keyPath + ".damaged", key, Keeping::Replace);
    } catch (const FileNotFoundException&) {
        // This is the first start.
    }
    if (key.size() != sizeof _key) {
        key = RandomBytes(sizeof _key);
        // Wait until the key is on the disk, because losing it would make the new secrets unreadable.
        WriteFile(keyPath, key, Keeping::ReplaceForGood);
    }
    std::memcpy(_key, key.data(), sizeof _key);
    OPENSSL_cleanse(key.data(), key.size());
}

Vault::~Vault() { OPENSSL_cleanse(_key, sizeof _key); }

/// The result contains a mark, a random number (the nonce), a checksum (the tag) and the encrypted secret. The checksum
/// also covers `purpose`, so the secret can only be decrypted with the same purpose.
String Vault::Seal(std::string_view secret, std::string_view purpose) const {
    const Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    std::string sealed = Mark + RandomBytes(NonceSize);
    sealed.resize(HeadSize + secret.size());
    unsigned char* const nonce = Bytes(sealed, 1);  // after the mark
    unsigned char* const tag = Bytes(sealed, 1 + NonceSize);
    int size = 0;
    Check(EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, _key, nonce));
    // Without an output buffer, OpenSSL adds `purpose` to the checksum, but not to the encrypted text.
    Check(EVP_EncryptUpdate(cipher.get(), nullptr, &size, Bytes(purpose), static_cast<int>(purpose.size())));
    Check(EVP_EncryptUpdate(cipher.get(), Bytes(sealed, HeadSize), &size, Bytes(secret),
                            static_cast<int>(secret.size())));
    Check(EVP_EncryptFinal_ex(cipher.get(), Bytes(sealed, HeadSize) + size, &size));
    Check(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag));

    return Base64::Encode(sealed);
}

String Vault::Open(std::string_view text, std::string_view purpose) const {
    std::string sealed(Base64::MostBytes(text.size()), '\0');
    const ptrdiff_t sealedSize = Base64::Decode(sealed.data(), text);
    if (sealedSize < static_cast<ptrdiff_t>(HeadSize) || sealed[0] != Mark) return nullptr;
    sealed.resize(static_cast<size_t>(sealedSize));

    // `sealed` contains the mark, the nonce, the tag and the encrypted secret, in this order.
    unsigned char* const nonce = Bytes(sealed, 1);
    unsigned char* const tag = Bytes(sealed, 1 + NonceSize);
    const Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    std::string secret(sealed.size() - HeadSize, '\0');
    int size = 0;
    Check(EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, _key, nonce));
    Check(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag));
    // Without an output buffer, OpenSSL only adds `purpose` to the checksum.
    Check(EVP_DecryptUpdate(cipher.get(), nullptr, &size, Bytes(purpose), static_cast<int>(purpose.size())));
    Check(EVP_DecryptUpdate(cipher.get(), Bytes(secret), &size, Bytes(sealed, HeadSize),
                            static_cast<int>(secret.size())));
    const bool isUnchanged = EVP_DecryptFinal_ex(cipher.get(), Bytes(secret) + size, &size) == 1;
    if (!isUnchanged) return nullptr;
    return secret;
}

}
