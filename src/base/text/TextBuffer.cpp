#include "base/text/TextBuffer.h"

#include <unicode/utf8.h>

#include <algorithm>

#include "base/Exception.h"

namespace vantrel {

void TextBuffer::AddCodePoint(char32_t c) {
    // Invalid code points and unpaired surrogates become the replacement character.
    if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) c = 0xFFFD;
    char* to = Extend(4);
    int32_t size = 0;
    U8_APPEND_UNSAFE(to, size, static_cast<uint32_t>(c));
    Shorten(_size - 4 + static_cast<size_t>(size));
}

void TextBuffer::Grow(size_t count) {
    const size_t capacity = std::max(_capacity * 2, _size + count);
    if (_text == _short)
        _text = static_cast<char*>(std::memcpy(String::Allocate(nullptr, capacity), _short, _size));
    else
        _text = String::Allocate(_text, capacity);
    _capacity = capacity;
}

/// Returns the text and clears the buffer. A long text isn't copied: the `String` takes over the memory of the buffer.
/// If much of this memory is unused, it is made smaller first. A short text is copied, because the memory of short
/// strings must come from a pool.
String TextBuffer::Take() {
    const bool isShort = _text == _short || _size <= String::MostPooled;  // `_short` is a part of this object
    if (isShort) {
        String text = View();
        _size = 0;
        return text;
    }
    if (_size > INT32_MAX - 64) throw ArgumentOutOfRangeException("size");
    const bool isMuchUnused = _capacity - _size > _size / 8;
    auto text = String::Adopt(isMuchUnused ? String::Allocate(_text, _size) : _text, _size);
    _text = _short;
    _size = 0;
    _capacity = sizeof _short;
    return text;
}

}
