#include "base/text/TextBuffer.h"

#include <unicode/utf8.h>

#include <algorithm>
#include <cstdlib>
#include <new>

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
    const bool isShort = _text == _short;  // `_short` is a part of this object
    // Use realloc() instead of `new`, because large texts can then grow without being copied.
    auto* text = static_cast<char*>(std::realloc(isShort ? nullptr : _text, capacity));
    if (!text) throw std::bad_alloc();
    if (isShort) std::memcpy(text, _short, _size);
    _text = text;
    _capacity = capacity;
}

}
