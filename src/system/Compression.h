#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "base/Exception.h"

namespace vantrel {

/// Compressed data that is damaged, cut off or larger than allowed.
class InvalidDataException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.IO.InvalidDataException")
};

enum class Packing : uint8_t { GZip, Deflate };

std::string Pack(std::string_view data, Packing packing = Packing::GZip);

/// No honest answer or file is that large.
inline constexpr size_t MaxUnpackedSize = 256 << 20;
std::string Unpack(std::string_view packed, Packing packing = Packing::GZip, size_t limit = MaxUnpackedSize);

/// Unpacks data as it arrives. The result grows with what comes out, never by a length that the data declares.
class Unpacker {
public:
    explicit Unpacker(Packing packing = Packing::GZip, size_t limit = MaxUnpackedSize);
    ~Unpacker();
    Unpacker(const Unpacker&) = delete;
    Unpacker& operator=(const Unpacker&) = delete;

    /// Appends to `to` what the next piece gives.
    void Add(std::string_view piece, std::string& to);
    /// Throws when the end is missing.
    void Finish() const;

private:
    struct State;
    State* _state;
};

}
