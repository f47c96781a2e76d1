#pragma once

#include <cstddef>
#include <iterator>
#include <string>
#include <string_view>

#include "base/String.h"

/// Functions for the characters (code points) of a text. Invalid UTF-8 is read as U+FFFD, the replacement character.
namespace vantrel::Utf8 {

/// Returns the character at the byte position `at` and moves `at` to the next one.
char32_t Next(std::string_view text, size_t& at) noexcept;
/// Appends a character. An unpaired surrogate becomes U+FFFD.
void Add(std::string& text, char32_t c);
/// Replaces invalid UTF-8 by U+FFFD. Use this for texts from outside the program.
String Repaired(std::string_view text);

bool IsLetter(char32_t c) noexcept;
/// Returns false for spaces, control characters and other characters that draw nothing.
bool IsVisible(char32_t c) noexcept;
/// Converts a single character to lower case, by the same rules for all languages.
char32_t ToLower(char32_t c) noexcept;
/// Converts a single character to upper case, by the same rules for all languages. "ß" becomes "ẞ".
char32_t ToUpper(char32_t c) noexcept;

/// Allows loops over characters: `for (const char32_t c : Utf8::Characters(text))`
class Characters {
public:
    class Iterator {
    public:
        Iterator(std::string_view text) noexcept : _text(text) { ++*this; }
        char32_t operator*() const noexcept { return _character; }
        Iterator& operator++() noexcept {
            _start = _next;
            if (_start < _text.size()) _character = Next(_text, _next);
            return *this;
        }
        bool operator==(std::default_sentinel_t) const noexcept { return _start == _text.size(); }
        /// The position of the character in bytes.
        size_t Place() const noexcept { return _start; }

    private:
        std::string_view _text;
        size_t _start = 0;
        size_t _next = 0;
        char32_t _character = 0;
    };

    explicit Characters(std::string_view text) noexcept : _text(text) {}
    Iterator begin() const noexcept { return _text; }
    std::default_sentinel_t end() const noexcept { return {}; }

private:
    std::string_view _text;
};

}
