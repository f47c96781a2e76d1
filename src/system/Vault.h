#pragma once

#include <string_view>

#include "base/String.h"
#include "base/Ref.h"

namespace vantrel {

/// Encrypts secrets that are stored on the device. This protects them against reading and changes. It uses AES-256 in
/// GCM mode. The key is in a file that only this user can read.
class Vault : public Object {
public:
    /// Reads the key from its file. If the file is missing or damaged, creates a new key. A damaged file is kept with
    /// the ending ".damaged". Throws an `IOException` if the file can't be read.
    explicit Vault(const String& keyPath);
    ~Vault() override;

    /// Encrypts a secret. The result can be stored anywhere. It can be decrypted only with the same `purpose`, for
    /// example the key under which it is stored.
    String Seal(std::string_view secret, std::string_view purpose) const;
    /// Decrypts a secret. Returns null if the text was changed, or was encrypted with another key or purpose.
    String Open(std::string_view sealed, std::string_view purpose) const;

private:
    unsigned char _key[32];
};

}
