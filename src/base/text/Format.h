#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Ref.h"
#include "base/String.h"
#include "base/text/Culture.h"

namespace vantrel {

class Exception;
class Guid;
class TextBuffer;
class Value;

/// An argument for Format(). It can refer to a value of any type that can be converted to text. It doesn't copy the
/// value, so it must not outlive the call.
class FormatArg {
public:
    FormatArg(std::nullptr_t) noexcept {}
    FormatArg(bool value) noexcept : _kind(Kind::Bool), _whole(value) {}
    FormatArg(char value) noexcept : _kind(Kind::Char), _whole(static_cast<unsigned char>(value)) {}
    FormatArg(char16_t value) noexcept : _kind(Kind::Char), _whole(value) {}
    FormatArg(char32_t value) noexcept : _kind(Kind::Char), _whole(value) {}
    template <std::integral T>
    FormatArg(T value) noexcept
        : _kind(std::is_signed_v<T> ? Kind::Signed : Kind::Unsigned),
          _size(sizeof(T)),
          _whole(static_cast<int64_t>(value)) {}
    FormatArg(float value) noexcept : _kind(Kind::Real), _size(sizeof(float)), _real(value) {}
    FormatArg(double value) noexcept : _kind(Kind::Real), _size(sizeof(double)), _real(value) {}
    template <class E>
    requires std::is_enum_v<E> FormatArg(E value)
    noexcept : _kind(Kind::Enum), _size(sizeof(E)), _whole(static_cast<int64_t>(value)) {
        if constexpr (requires { EnumSourceOf(value); })
            _names = &EnumTableOf<E>;
        else
            _kind = Kind::Signed;
    }
    FormatArg(std::string_view text) noexcept : _kind(Kind::Text), _text(text) {}
    FormatArg(const std::string& text) noexcept : FormatArg(std::string_view(text)) {}
    FormatArg(const String& text) noexcept : FormatArg(text.ViewOrEmpty()) {}
    FormatArg(const char* text) noexcept : FormatArg(text ? std::string_view(text) : std::string_view()) {}
    FormatArg(DateTime time) noexcept : _kind(Kind::Date), _date(time) {}
    FormatArg(TimeSpan span) noexcept : _kind(Kind::Span), _whole(span.Ticks()) {}
    FormatArg(const Guid& guid) noexcept : _kind(Kind::Id), _pointer(&guid) {}
    FormatArg(const Exception& exception) noexcept : _kind(Kind::Failure), _pointer(&exception) {}
    FormatArg(const Object& object) noexcept : _kind(Kind::Object), _pointer(&object) {}
    FormatArg(const Value& value) noexcept : _kind(Kind::Value), _pointer(&value) {}
    template <class T>
    FormatArg(const T* pointer) = delete;  // deleted, because a pointer would be converted to `bool`
    template <class T>
    FormatArg(const Ref<T>& object) noexcept {
        if (object) *this = FormatArg(ObjectOf(object.Get()));
    }
    template <class T>
    FormatArg(const std::optional<T>& value) noexcept {
        if (value) *this = FormatArg(*value);
    }

    /// Writes the value as text. ToString() below describes the formats. "" is the default format.
    void Write(TextBuffer& to, std::string_view format, const Culture& culture) const;

private:
    static void WriteValue(TextBuffer& to, const Value& value, std::string_view format, const Culture& culture);

    enum class Kind : uint8_t {
        None,
        Bool,
        Char,
        Signed,
        Unsigned,
        Real,
        Enum,
        Text,
        Date,
        Span,
        Id,
        Failure,
        Object,
        Value
    };

    Kind _kind = Kind::None;
    uint8_t _size = 0;
    union {
        int64_t _whole = 0;
        double _real;
        DateTime _date;
        std::string_view _text;
        const void* _pointer;
    };
    const EnumTable& (*_names)() = nullptr;
};

String FormatAll(const Culture& culture, std::string_view format, const FormatArg* args, size_t count);

/// Replaces the placeholders of a format by the arguments:
/// - "{0}" is the first argument.
/// - "{0,6}" and "{0,-6}" also set a width, aligned to the right or to the left.
/// - "{0:0.##}" uses a format as described at ToString() below.
/// - "{0:member|members}" writes the form of the word that fits the number, but not the number.
/// - "{{" and "}}" are single braces.
///
/// A null argument is written as "". Throws `FormatException` if the format is invalid or an argument is missing. The
/// compiler can't check this, because many formats are translations, which are loaded at run time.
template <class... Args>
String Format(const Culture& culture, std::string_view format, const Args&... args) {
    const FormatArg all[] = {FormatArg(args)..., nullptr};  // `nullptr`, because an array can't be empty
    return FormatAll(culture, format, all, sizeof...(args));
}
/// Like Format(culture, format, ...), but always uses the invariant culture.
template <class... Args>
String Format(std::string_view format, const Args&... args) {
    const FormatArg all[] = {FormatArg(args)..., nullptr};  // `nullptr`, because an array can't be empty
    return FormatAll(Culture::Invariant(), format, all, sizeof...(args));
}

/// Converts a value to text. The formats are:
/// - Numbers: "N2" (with group separators), "F2", "D4" and "X2" (integers only), "P1" (percent), "G" and "R", or a
///   pattern. A pattern consists of '0', '#', '.', ',', '%' and other text. It can have up to three sections:
///   "positive;negative;zero".
/// - Dates: "d" "D" "t" "T" "f" "F" "g" "G" depend on the culture. "s" "u" "R" "O" don't. Patterns look like
///   "dd.MM.yyyy HH:mm:ss".
/// - Durations: "c", or a pattern such as "hh\:mm\:ss".
/// - Texts: "[*]" writes "ABC" as "[ABC]", but an empty text as "".
String ToString(const FormatArg& value, std::string_view format, const Culture& culture = Culture::Invariant());

}
