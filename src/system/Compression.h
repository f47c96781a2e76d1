#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "base/Exception.h"

namespace vantrel {

/// Thrown if compressed data is damaged, incomplete or too large.
class InvalidDataException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.IO.InvalidDataException")
};

enum class Packing : uint8_t { GZip, Deflate };

std::string Pack(std::string_view data, Packing packing = Packing::GZip);

/// The default limit for the size of decompressed data, in bytes. No valid response or file is larger.
inline constexpr size_t MaxUnpackedSize = 256 << 20;
std::string Unpack(std::string_view packed, Packing packing = Packing::GZip, size_t limit = MaxUnpackedSize);

/// Decompresses data piece by piece. Only allocates memory for data that was really decompressed, even if the data
/// declares a larger size.
class Unpacker {
public:
    explicit Unpacker(Packing packing = Packing::GZip, size_t limit = MaxUnpackedSize);
    ~Unpacker();
    Unpacker(const Unpacker&) = delete;
    Unpacker& operator=(const Unpacker&) = delete;

    /// Decompresses the next piece and appends the result to `to`. Throws if the data is damaged or too large.
    void Add(std::string_view piece, std::string& to);
    /// Call this after the last piece. Throws if the data is incomplete.
    void Finish() const;

private:
    struct State;
    State* _state;
};

}
