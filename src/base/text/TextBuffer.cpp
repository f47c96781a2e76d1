#include "base/text/TextBuffer.h"

#include <unicode/utf8.h>

#include <algorithm>
#include <new>

namespace vantrel {

void TextBuffer::AddCodePoint(char32_t c) {
    if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) c = 0xFFFD;  // half a pair has no UTF-8
    char* to = Extend(4);
    int32_t size = 0;
    U8_APPEND_UNSAFE(to, size, static_cast<uint32_t>(c));
    Shorten(_size - 4 + static_cast<size_t>(size));
}

void TextBuffer::Grow(size_t count) {
    const size_t capacity = std::max(_capacity * 2, _size + count);
    auto* text = static_cast<char*>(::operator new(capacity));
    std::memcpy(text, _text, _size);
    if (_text != _short) ::operator delete(_text);
    _text = text;
    _capacity = capacity;
}

}
