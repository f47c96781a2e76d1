#include "base/text/Format.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/Guid.h"
#include "base/Value.h"
#include "base/text/DateFormat.h"
#include "base/text/NumberFormat.h"
#include "base/text/TextBuffer.h"
#include "base/text/Utf16.h"

namespace vantrel {

namespace {

[[noreturn]] void FailFormat() { throw FormatException("Input string was not in the correct format"); }

/// Fills the placeholders of a format such as "{0} of {1}".
class Composite {
public:
    Composite(const Culture& culture, std::string_view format, const FormatArg* args, size_t count)
        : _culture(culture), _args(args), _count(count), _at(format.data()), _end(format.data() + format.size()) {}

    void Write(TextBuffer& to) {
        while (_at != _end) {
            const char* from = _at;
            while (_at != _end && *_at != '{' && *_at != '}') ++_at;
            to.Add({from, static_cast<size_t>(_at - from)});
            if (_at == _end) return;
            const char brace = *_at++;
            if (_at != _end && *_at == brace) {
                to.Add(brace);
                ++_at;
            } else if (brace == '{') {
                WriteItem(to);
            } else {
                FailFormat();
            }
        }
    }

private:
    /// The width in a placeholder such as "{0,6}" must be smaller than this. A huge width would only fill the memory
    /// with spaces.
    static constexpr int MostWidth = 1'000'000;

    char Next() const {
        if (_at == _end) FailFormat();
        return *_at;
    }
    void SkipSpaces() {
        while (_at != _end && *_at == ' ') ++_at;
    }
    int ReadNumber() {
        int number = 0;
        char c = Next();
        if (c < '0' || c > '9') FailFormat();
        do {
            number = number * 10 + (c - '0');
            if (number >= MostWidth) FailFormat();
            ++_at;
            c = Next();
        } while (c >= '0' && c <= '9');
        SkipSpaces();
        return number;
    }

    void WriteItem(TextBuffer& to) {
        const int index = ReadNumber();
        if (static_cast<size_t>(index) >= _count)
            throw FormatException(
                "Index (zero based) must be greater than or equal to zero and less than the size of "
                "the argument list");
        int width = 0;
        bool isLeftAligned = false;
        if (Next() == ',') {
            ++_at;
            SkipSpaces();
            if (Next() == '-') {
                isLeftAligned = true;
                ++_at;
            }
            width = ReadNumber();
        }
        const auto start = to.Size();
        if (Next() == ':') {
            ++_at;
            WriteFormatted(to, _args[index]);
        } else {
            _args[index].Write(to, {}, _culture);
        }
        if (Next() != '}') FailFormat();
        ++_at;
        if (!width) return;
        const int missing = width - Utf16::Length(to.View().substr(start));
        if (missing > 0) to.Insert(isLeftAligned ? to.Size() : start, static_cast<size_t>(missing), ' ');
    }

    /// Writes an argument whose placeholder contains a format, such as "{0:N2}". `_at` points to the first character of
    /// "N2". Within this format, "{{" and "}}" stand for single braces. If the format contains "|", as in
    /// "{0:member|members}", writes one of these words instead of the argument.
    void WriteFormatted(TextBuffer& to, const FormatArg& arg) {
        const char* from = _at;
        bool doubled = false;
        for (;; ++_at) {
            const char c = Next();
            if (c != '{' && c != '}') continue;
            if (_end - _at < 2 || _at[1] != c) {
                if (c == '{') FailFormat();
                break;
            }
            doubled = true;
            ++_at;
        }
        const std::string_view format(from, static_cast<size_t>(_at - from));
        if (format.find('|') != format.npos) return to.Add(FormFor(arg, format));
        if (!doubled) return arg.Write(to, format, _culture);
        std::string single;
        for (size_t i = 0; i < format.size(); ++i) {
            single += format[i];
            if (format[i] == '{' || format[i] == '}') ++i;
        }
        arg.Write(to, single, _culture);
    }

    /// Returns the form of a word that fits a number: for "member|members", "member" if the number is 1, otherwise
    /// "members". Slavic languages have three forms: for 1 and 21, for 2 and 22, and for 5 and 11.
    /// `number` can also be a number that is already formatted, such as the text "1,234".
    static std::string_view FormFor(const FormatArg& number, std::string_view forms) {
        TextBuffer text;
        number.Write(text, "", Culture::Invariant());
        const auto written = text.ToString();
        const auto digits = written.ViewOrEmpty();
        const char last = digits.empty() ? '0' : digits.back();
        const bool isTeen = digits.size() > 1 && digits[digits.size() - 2] == '1';
        const bool hasThree = std::ranges::count(forms, '|') > 1;
        size_t form = digits == "1" ? 0 : 1;
        if (hasThree) form = isTeen || last == '0' || last > '4' ? 2 : last == '1' ? 0 : 1;
        for (; form > 0; --form) forms.remove_prefix(forms.find('|') + 1);
        return forms.substr(0, forms.find('|'));
    }

    const Culture& _culture;
    const FormatArg* _args;
    size_t _count;
    const char* _at;
    const char* _end;
};

}

/// Writes a text. In the format, a star stands for the text: "[*] " writes "ABC" as "[ABC] ". If the text is empty,
/// writes nothing, not even the brackets.
static void WriteText(TextBuffer& to, std::string_view text, std::string_view format) {
    const auto star = format.find('*');
    if (star == format.npos) return to.Add(text);
    if (text.empty()) return;
    to.Add(format.substr(0, star));
    to.Add(text);
    to.Add(format.substr(star + 1));
}

void FormatArg::Write(TextBuffer& to, std::string_view format, const Culture& culture) const {
    switch (_kind) {
    case Kind::None: return;
    case Kind::Bool: return to.Add(_whole ? "True" : "False");
    case Kind::Char: return to.AddCodePoint(static_cast<char32_t>(_whole));
    case Kind::Signed: return WriteWhole(to, _whole, _size, format, culture);
    case Kind::Unsigned: return WriteWhole(to, static_cast<uint64_t>(_whole), format, culture);
    case Kind::Real:
        return _size == sizeof(float) ? WriteReal(to, static_cast<float>(_real), format, culture)
                                      : WriteReal(to, _real, format, culture);
    case Kind::Enum:
        if (format.empty() || format == "G" || format == "g") return to.Add(_names().NameOf(_whole));
        return WriteWhole(to, _whole, _size, format, culture);
    case Kind::Text: return WriteText(to, _text, format);
    case Kind::Date: return WriteDate(to, _date, format, culture);
    case Kind::Span: return WriteSpan(to, TimeSpan(_whole), format, culture);
    case Kind::Id: return to.Add(static_cast<const Guid*>(_pointer)->ToString(format));
    case Kind::Failure: return to.Add(static_cast<const Exception*>(_pointer)->ToString().ViewOrEmpty());
    case Kind::Value: return WriteValue(to, *static_cast<const Value*>(_pointer), format, culture);
    case Kind::Object: return to.Add(static_cast<const Object*>(_pointer)->ToString().ViewOrEmpty());
    }
}

/// Writes the number, text or object that a `Value` contains, as if it had been passed to Format() directly.
void FormatArg::WriteValue(TextBuffer& to, const Value& value, std::string_view format, const Culture& culture) {
    const auto* type = value.Type();
    if (!type) return;
    const auto write = [&](const FormatArg& arg) { arg.Write(to, format, culture); };
    switch (type->kind) {
    case TypeKind::Bool: return write(value.To<bool>());
    case TypeKind::Char: return write(value.To<char16_t>());
    case TypeKind::UInt64: return write(value.To<uint64_t>());
    case TypeKind::Float: return write(value.To<float>());
    case TypeKind::Double: return write(value.To<double>());
    case TypeKind::DateTime: return write(value.To<DateTime>());
    case TypeKind::TimeSpan: return write(value.To<TimeSpan>());
    case TypeKind::Guid: return write(value.To<Guid>());
    default: break;
    }
    const bool isInteger = type->kind <= TypeKind::UInt64;  // the integers come first in the list of kinds
    if (!isInteger && type->kind != TypeKind::Enum) return to.Add(value.ToString().ViewOrEmpty());
    // The number is converted to 64 bits, but keep the size of its type. The hexadecimal format needs it for negative
    // numbers: -1 is "FF" with one byte and "FFFF" with two.
    FormatArg number(value.To<int64_t>());
    number._size = static_cast<uint8_t>(type->traits->size);
    if (type->kind == TypeKind::Enum) {
        number._kind = Kind::Enum;
        number._names = type->enumTable;
    }
    write(number);
}

String FormatAll(const Culture& culture, std::string_view format, const FormatArg* args, size_t count) {
    TextBuffer text;
    Composite(culture, format, args, count).Write(text);
    return text.ToString();
}

String ToString(const FormatArg& value, std::string_view format, const Culture& culture) {
    TextBuffer text;
    value.Write(text, format, culture);
    return text.ToString();
}

}
