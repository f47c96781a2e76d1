#include "system/Compression.h"

#include <zlib.h>

#include <algorithm>

namespace vantrel {

namespace {

// Returns the parameter `windowBits` of zlib. 15 selects the largest window (32 KB). Adding 16 selects the gzip format.
int WindowBits(Packing packing) { return packing == Packing::GZip ? 15 + 16 : 15; }

// zlib can't process more bytes at once, because its sizes have 32 bits.
constexpr size_t LargestPiece = 1 << 30;

}

/// Compresses the data. zlib counts in 32 bits, so large data is passed to it in several pieces.
std::string Pack(std::string_view data, Packing packing) {
    z_stream stream = {};
    constexpr int DefaultMemory = 8;
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, WindowBits(packing), DefaultMemory,
                     Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
    std::string packed(deflateBound(&stream, data.size()), '\0');  // large enough in any case
    size_t size = 0;
    int result = Z_OK;
    while (result != Z_STREAM_END) {
        const auto piece = data.substr(0, LargestPiece);
        stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(piece.data()));
        stream.avail_in = static_cast<uInt>(piece.size());
        stream.next_out = reinterpret_cast<Bytef*>(packed.data() + size);
        const auto room = static_cast<uInt>(std::min(packed.size() - size, LargestPiece));
        stream.avail_out = room;
        const bool isLast = piece.size() == data.size();
        result = deflate(&stream, isLast ? Z_FINISH : Z_NO_FLUSH);
        data.remove_prefix(piece.size() - stream.avail_in);
        size += room - stream.avail_out;
    }
    deflateEnd(&stream);
    packed.resize(size);
    return packed;
}

struct Unpacker::State {
    z_stream stream = {};
    size_t allowedSize;
    bool ended = false;  // true at the end of a complete stream
};

Unpacker::Unpacker(Packing packing, size_t limit) : _state(new State{.allowedSize = limit}) {
    if (inflateInit2(&_state->stream, WindowBits(packing)) == Z_OK) return;
    delete _state;
    throw std::bad_alloc();
}

Unpacker::~Unpacker() {
    inflateEnd(&_state->stream);
    delete _state;
}

void Unpacker::Add(std::string_view piece, std::string& to) {
    auto& stream = _state->stream;
    char unpacked[16 * 1024];
    // If zlib has filled the buffer `unpacked` completely (`avail_out` is 0), it may have more output. So call
    // inflate() again, even without new input.
    while (!piece.empty() || stream.avail_out == 0) {
        if (_state->ended) {
            // The last stream has ended. The gzip format allows that another stream follows directly, so continue with
            // it. Some programs fill the end of a file with zeros, so skip them.
            piece.remove_prefix(std::min(piece.find_first_not_of('\0'), piece.size()));
            if (piece.empty()) return;
            inflateReset(&stream);
            _state->ended = false;
        }
        const auto part = piece.substr(0, LargestPiece);
        stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(part.data()));
        stream.avail_in = static_cast<uInt>(part.size());
        stream.next_out = reinterpret_cast<Bytef*>(unpacked);
        stream.avail_out = sizeof unpacked;
        const int result = inflate(&stream, Z_NO_FLUSH);
        piece.remove_prefix(part.size() - stream.avail_in);
        const size_t count = sizeof unpacked - stream.avail_out;
        if (count > _state->allowedSize) throw InvalidDataException("The unpacked data is too large");
        _state->allowedSize -= count;
        to.append(unpacked, count);
        if (result == Z_STREAM_END)
            _state->ended = true;
        else if (result == Z_BUF_ERROR)
            return;  // more data is needed
        else if (result != Z_OK)
            throw InvalidDataException("The packed data is damaged");
    }
}

void Unpacker::Finish() const {
    if (!_state->ended) throw InvalidDataException("The packed data is cut off");
}

std::string Unpack(std::string_view packed, Packing packing, size_t limit) {
    std::string data;
    Unpacker unpacker(packing, limit);
    unpacker.Add(packed, data);
    unpacker.Finish();
    return data;
}

}
