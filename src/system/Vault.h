#pragma once

#include <string_view>

#include "base/String.h"
#include "base/Ref.h"

namespace vantrel {

/// Keeps secrets that are stored on the device from being read or changed there: AES-256 in GCM, with a key in a file
/// that only the user can read.
class Vault : public Object {
public:
    /// Makes the key if the file is missing, or holds none: that one is set aside. One that can't be read now throws an
    /// `IOException`.
    explicit Vault(const String& keyPath);
    ~Vault() override;

    /// A text safe to store anywhere. It opens again only for the same purpose, such as the key it is stored under.
    String Seal(std::string_view secret, std::string_view purpose) const;
    /// Absent when the text was changed, sealed with another key or for another purpose.
    String Open(std::string_view sealed, std::string_view purpose) const;

private:
    unsigned char _key[32];
};

}
