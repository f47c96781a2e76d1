#pragma once

#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <string_view>

#include "base/String.h"

namespace vantrel {

/// Builds a text. Short texts are built on the stack, so the finished `String` is the only allocation.
class TextBuffer {
public:
    TextBuffer() noexcept = default;
    TextBuffer(const TextBuffer&) = delete;
    TextBuffer& operator=(const TextBuffer&) = delete;
    ~TextBuffer() {
        if (_text != _short) std::free(_text);
    }

    size_t Size() const noexcept { return _size; }
    std::string_view View() const noexcept { return {_text, _size}; }
    String ToString() const { return View(); }

    void Add(char c) { *Extend(1) = c; }
    void Add(std::string_view text) {
        if (!text.empty()) std::memcpy(Extend(text.size()), text.data(), text.size());
    }
    void Add(size_t count, char c) { std::memset(Extend(count), c, count); }
    void AddCodePoint(char32_t c);
    /// Inserts the character `c` at the position `place`, `count` times.
    void Insert(size_t place, size_t count, char c) {
        const size_t moved = _size - place;
        Extend(count);
        std::memmove(_text + place + count, _text + place, moved);
        std::memset(_text + place, c, count);
    }
    /// Adds `count` bytes and returns their address. The caller must write them.
    char* Extend(size_t count) {
        if (_capacity - _size < count) Grow(count);
        char* place = _text + _size;
        _size += count;
        return place;
    }
    void Shorten(size_t size) noexcept { _size = size; }
    /// Returns memory for up to `count` more bytes. After writing them, call Finish() with the address after the last
    /// one.
    char* Room(size_t count) {
        if (_capacity - _size < count) Grow(count);
        return _text + _size;
    }
    void Finish(const char* end) noexcept { _size = static_cast<size_t>(end - _text); }
    void Set(size_t place, char c) noexcept { _text[place] = c; }

private:
    void Grow(size_t count);

    char* _text = _short;
    size_t _size = 0;
    size_t _capacity = sizeof _short;
    char _short[488];
};

}
