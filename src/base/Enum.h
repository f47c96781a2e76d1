#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/String.h"

namespace vantrel {

/// An enumeration as it was written, for its names at run time.
struct EnumSource {
    const char* name;
    const char* members;  // "None = 0, First = 1 << 0, ..."
    bool isFlags;
};

/// An enumeration that knows its names: `VANTREL_ENUM(SceneId, int32_t, Loading = 0, IntroLoading = 1, Main = 2)`.
/// Its number type is fixed, so that values newer than this client survive being read and written.
#define VANTREL_ENUM(Name, Number, ...)  \
    enum class Name : Number { __VA_ARGS__ }; \
    constexpr ::vantrel::EnumSource EnumSourceOf(Name) noexcept { return {#Name, #__VA_ARGS__, false}; }

/// The same inside a class.
#define VANTREL_NESTED_ENUM(Name, Number, ...) \
    enum class Name : Number { __VA_ARGS__ };       \
    friend constexpr ::vantrel::EnumSource EnumSourceOf(Name) noexcept { return {#Name, #__VA_ARGS__, false}; }

/// A set of bits, with their operators; shown as a comma-separated list.
#define VANTREL_FLAGS(Name, Number, ...)                                                                \
    enum class Name : Number { __VA_ARGS__ };                                                           \
    constexpr ::vantrel::EnumSource EnumSourceOf(Name) noexcept { return {#Name, #__VA_ARGS__, true}; } \
    constexpr Name operator|(Name a, Name b) noexcept { return Name(Number(a) | Number(b)); }           \
    constexpr Name operator&(Name a, Name b) noexcept { return Name(Number(a) & Number(b)); }           \
    constexpr Name operator^(Name a, Name b) noexcept { return Name(Number(a) ^ Number(b)); }           \
    constexpr Name operator~(Name a) noexcept { return Name(~Number(a)); }                              \
    constexpr Name& operator|=(Name& a, Name b) noexcept { return a = a | b; }                          \
    constexpr Name& operator&=(Name& a, Name b) noexcept { return a = a & b; }                          \
    constexpr bool HasFlag(Name value, Name flag) noexcept { return (value & flag) == flag; }

/// Names and values of an enumeration, in the order written.
struct EnumTable {
    struct Member {
        String name;
        int64_t value;
    };
    String name;
    bool isFlags;
    std::vector<Member> members;

    /// The name; of a value without one the number, of flags the list "A, B".
    String NameOf(int64_t value) const;
    /// A number, a name or a comma-separated list of names; false when a name is unknown.
    bool TryParse(std::string_view text, int64_t& value, bool ignoreCase = false) const;
    /// As `TryParse`, but throws `ArgumentException`.
    int64_t Parse(std::string_view text, bool ignoreCase = false) const;
    bool IsDefined(int64_t value) const noexcept;
};

/// Names and values of an enumeration made with `VANTREL_ENUM`; the tables live for ever.
const EnumTable& MakeEnumTable(const EnumSource& source);

template <class E>
const EnumTable& EnumTableOf() {
    static const EnumTable& table = MakeEnumTable(EnumSourceOf(E{}));
    return table;
}

template <class E>
    requires std::is_enum_v<E>
String ToString(E value) {
    return EnumTableOf<E>().NameOf(static_cast<int64_t>(value));
}
template <class E>
E ParseEnum(std::string_view text, bool ignoreCase = false) {
    return static_cast<E>(EnumTableOf<E>().Parse(text, ignoreCase));
}
template <class E>
bool IsDefined(E value) {
    return EnumTableOf<E>().IsDefined(static_cast<int64_t>(value));
}

}
