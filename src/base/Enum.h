#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/String.h"

namespace vantrel {

/// The text of an enumeration's declaration, which a macro stores in the program. The names and values of the members
/// are parsed from this text at run time.
struct EnumSource {
    const char* name;
    const char* members;  // such as "None = 0, First = 1 << 0"
    bool isFlags;
};

/// Declares an enumeration whose names are known at run time: `VANTREL_ENUM(SceneId, int32_t, Loading = 0, IntroLoading
/// = 1, Main = 2)`. A variable of this type can also hold numbers without a name. So if a newer server sends an unknown
/// value, the client can store it and send it back.
#define VANTREL_ENUM(Name, Number, ...)  \
    enum class Name : Number { __VA_ARGS__ }; \
    constexpr ::vantrel::EnumSource EnumSourceOf(Name) noexcept { return {#Name, #__VA_ARGS__, false}; }

/// Like VANTREL_ENUM, but declares the enumeration inside a class.
#define VANTREL_NESTED_ENUM(Name, Number, ...) \
    enum class Name : Number { __VA_ARGS__ };       \
    friend constexpr ::vantrel::EnumSource EnumSourceOf(Name) noexcept { return {#Name, #__VA_ARGS__, false}; }

/// Declares an enumeration whose members are bits, so that a value can combine several members. Also defines the
/// operators for this. ToString() returns a combination as a list such as "A, B".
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

/// The names and values of an enumeration, in the order of their declaration.
struct EnumTable {
    struct Member {
        String name;
        int64_t value;
    };
    String name;
    bool isFlags;
    std::vector<Member> members;

    /// Returns the name of a value, or its number if it has no name. Returns a list such as "A, B" for flags.
    String NameOf(int64_t value) const;
    /// Parses a number, a name or a comma-separated list of names. Returns false if a name is unknown.
    bool TryParse(std::string_view text, int64_t& value, bool ignoreCase = false) const;
    /// Like TryParse(), but throws `ArgumentException` if a name is unknown.
    int64_t Parse(std::string_view text, bool ignoreCase = false) const;
    bool IsDefined(int64_t value) const noexcept;
};

/// Creates a table with the names and values of an enumeration. The table is never destroyed, so it can be used even
/// while the program ends.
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
