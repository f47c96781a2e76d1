#include "base/Enum.h"

#include <algorithm>
#include <charconv>
#include <vector>

#include "base/Exception.h"

namespace vantrel {

namespace {

bool IsSpace(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }

std::string_view Trimmed(std::string_view text) {
    while (!text.empty() && IsSpace(text.front())) text.remove_prefix(1);
    while (!text.empty() && IsSpace(text.back())) text.remove_suffix(1);
    return text;
}

/// Parses the members of an enumeration from the text of their declaration, which VANTREL_ENUM stores in the program. A
/// member's value can be a number, an earlier member, or an expression such as `1 << 3`.
class Reader {
public:
    explicit Reader(std::string_view text) : _rest(text) {}

    std::vector<EnumTable::Member> Read() {
        int64_t next = 0;
        for (Skip(); !_rest.empty(); Skip()) {
            const auto name = Word();
            if (Take("=")) next = Either();
            _members.push_back({name, next});
            ++next;
            if (!Take(",") && !_rest.empty()) Fail();
        }
        return std::move(_members);
    }

private:
    [[noreturn]] void Fail() const {
        throw FormatException(String::Concat({"Can't read the enumerators at: ", _rest}));
    }
    void Skip() {
        while (!_rest.empty() && IsSpace(_rest.front())) _rest.remove_prefix(1);
    }
    bool Take(std::string_view token) {
        Skip();
        if (!_rest.starts_with(token)) return false;
        _rest.remove_prefix(token.size());
        return true;
    }
    std::string_view Word() {
        Skip();
        size_t size = 0;
        while (size < _rest.size() && (std::isalnum(static_cast<unsigned char>(_rest[size])) || _rest[size] == '_' ||
                                       _rest[size] == ':'))
            ++size;
        if (!size) Fail();
        const auto word = _rest.substr(0, size);
        _rest.remove_prefix(size);
        return word;
    }
    int64_t Either() {
        int64_t value = Shift();
        while (Take("|")) value |= Shift();
        return value;
    }
    int64_t Shift() {
        int64_t value = Sum();
        while (Take("<<")) value <<= Sum();
        return value;
    }
    int64_t Sum() {
        int64_t value = Term();
        for (;;) {
            if (Take("+"))
                value += Term();
            else if (Take("-"))
                value -= Term();
            else
                return value;
        }
    }
    int64_t Term() {
        if (Take("-")) return -Term();
        if (Take("~")) return ~Term();
        if (Take("(")) {
            const int64_t value = Either();
            if (!Take(")")) Fail();
            return value;
        }
        auto word = Word();
        if (word.front() >= '0' && word.front() <= '9') {
            const int base = word.starts_with("0x") || word.starts_with("0X") ? 16 : 10;
            if (base == 16) word.remove_prefix(2);
            uint64_t value = 0;
            std::from_chars(word.data(), word.data() + word.size(), value, base);
            return static_cast<int64_t>(value);
        }
        if (const auto scope = word.rfind(':'); scope != std::string_view::npos) word.remove_prefix(scope + 1);
        for (const auto& member : _members)
            if (member.name == word) return member.value;
        Fail();
    }

    std::string_view _rest;
    std::vector<EnumTable::Member> _members;
};

}

const EnumTable& MakeEnumTable(const EnumSource& source) {
    return *new EnumTable{source.name, source.isFlags, Reader(source.members).Read()};
}

String EnumTable::NameOf(int64_t value) const {
    for (const auto& member : members)
        if (member.value == value) return member.name;
    if (isFlags && value != 0) {
        // Flags are declared in ascending order. Begin with the last one, because it may combine earlier ones: with
        // `A = 1, B = 2, Both = 3, C = 4`, the text for 7 is "Both, C".
        std::string text;
        int64_t rest = value;
        for (size_t i = members.size(); i-- > 0 && rest;) {
            const int64_t flag = members[i].value;
            if (!flag || (rest & flag) != flag) continue;
            rest &= ~flag;
            text =
                text.empty() ? std::string(members[i].name.View()) : std::string(members[i].name.View()) + ", " + text;
        }
        if (!rest) return text;
    }
    return std::to_string(value);
}

bool EnumTable::TryParse(std::string_view text, int64_t& value, bool ignoreCase) const {
    text = Trimmed(text);
    if (text.empty()) return false;
    const bool isNumber = text.front() == '-' || text.front() == '+' || (text.front() >= '0' && text.front() <= '9');
    if (isNumber) {
        const char* from = text.data() + (text.front() == '+');
        const char* end = text.data() + text.size();
        int64_t number = 0;
        const auto read = std::from_chars(from, end, number);
        if (read.ec != std::errc() || read.ptr != end) return false;
        value = number;
        return true;
    }
    int64_t all = 0;
    for (;;) {
        const auto comma = text.find(',');
        const auto part = Trimmed(text.substr(0, comma));
        const auto member = std::ranges::find_if(members, [&](const Member& each) {
            return ignoreCase ? String::EqualsIgnoreCase(each.name, part) : each.name == part;
        });
        if (member == members.end()) return false;
        all |= member->value;
        if (comma == std::string_view::npos) break;
        text.remove_prefix(comma + 1);
    }
    value = all;
    return true;
}

int64_t EnumTable::Parse(std::string_view text, bool ignoreCase) const {
    int64_t value = 0;
    if (!TryParse(text, value, ignoreCase))
        throw ArgumentException(String::Concat({"Requested value '", text, "' was not found in ", name}));
    return value;
}

bool EnumTable::IsDefined(int64_t value) const noexcept {
    for (const auto& member : members)
        if (member.value == value) return true;
    return false;
}

}
