#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "base/Enum.h"
#include "base/ListStorage.h"
#include "base/Ref.h"

namespace vantrel {

class Object;
class String;
class Value;
struct TypeInfo;
template <class T>
class List;
template <class K, class V>
class Dictionary;
template <class T>
class HashSet;

enum class TypeKind : uint8_t {
    Bool,
    Char,
    Int8,
    UInt8,
    Int16,
    UInt16,
    Int32,
    UInt32,
    Int64,
    UInt64,
    Float,
    Double,
    String,
    DateTime,
    TimeSpan,
    Guid,
    Enum,
    Struct,      // a value of our own, known by its members
    Class,       // held by a `Ref`
    Interface,   // held by a `Ref`
    Optional,    // `element` or nothing
    List,        // of `element`
    Set,         // of `element`
    Dictionary,  // from `key` to `element`
};

enum class MemberKind : uint8_t { Field, Property, Method };

/// One field, property or method of a type, as `VANTREL_TYPE` tables it.
struct MemberInfo {
    const char* name;
    std::string_view json;    // name on the wire; empty: never written or read
    std::string_view prefix;  // `,"json":`
    const TypeInfo* type;     // declared type; a method's result, null for none
    uint32_t offset;          // of a stored member
    MemberKind kind;
    bool readable;
    bool writable;
    const char* skipKeys;  // wire names left out anywhere below this member, comma-separated
    // Computed properties: to raw memory; from a value that may be moved from.
    void (*get)(const void* object, void* to);
    void (*set)(void* object, void* from);
    // Methods: `args` as many as `parameters` has types.
    void (*call)(void* object, const Value* args, Value* result);
    std::span<const TypeInfo* const> parameters;

    bool IsStored() const noexcept { return kind != MemberKind::Method && !get; }
};

/// What JSON, templates and bindings need to handle a type without knowing it at compile time. Constant data next to
/// each class; collections and optionals get theirs on the way.
struct TypeInfo {
    const char* name;      // short
    const char* fullName;  // dotted; null: the short one
    TypeKind kind;
    bool isAbstract;
    const TypeInfo* base;     // the class derived from
    const TypeInfo* key;      // Dictionary
    const TypeInfo* element;  // List, Set, Dictionary (its values), Optional
    const ElementTraits* traits;  // of a variable; null for Class and Interface, see `Variable`
    std::span<const MemberInfo> members;  // its own, not those of `base`

    Object* (*create)();              // Class: a new object with its reference; null when abstract
    void* (*fromObject)(Object*);     // Class, Interface: the same object seen as this type, or null
    void* (*access)(const void*);     // Optional: the value, or null; see `refer`
    void* (*emplace)(void*);          // Optional: a default value in place
    // Struct: one that refers to an object has both, `access` to ask for it. False when it can't refer to this one.
    bool (*refer)(void* reference, Object* object);
    void (*reset)(void* collection);  // List, Set, Dictionary: a new empty one
    void* (*add)(void* collection, void* item);  // Set: the place; Dictionary: moves the key in, gives the place of
                                                 // its default value; null when it was there already
    void (*filled)(void* collection);            // List: its elements were set from outside, which it may check and
                                                 // index now; null: nothing to do
    const EnumTable& (*enumTable)();             // Enum; `element` is its number type
    uint16_t keyAt;                              // Set, Dictionary: where an entry has its key
    uint16_t elementAt;                          // Dictionary: and where its value

    /// What the serializer prepares for this type on first use: for reading and writing, by names on the wire and by
    /// code names.
    mutable const void* plans[4] = {};

    /// How a variable of this type is held as memory; objects and interfaces are held by a `Ref`.
    const ElementTraits& Variable() const noexcept { return traits ? *traits : TraitsOf<Ref<Object>>; }
    std::string_view Name() const noexcept { return name; }
    String FullName() const;
    bool IsNullable() const noexcept { return kind >= TypeKind::Class || kind == TypeKind::String; }
    bool Is(const TypeInfo& other) const noexcept;
    /// By code name, the nearest class first; null when there is none.
    const MemberInfo* FindMember(std::string_view name) const noexcept;
};

/// The types that `VANTREL_TYPE` registers, by name.
class Types {
public:
    static const TypeInfo* Find(std::string_view fullName);
    /// By short name; null when there is none or when several classes share it.
    static const TypeInfo* FindShort(std::string_view name);
    static std::span<const TypeInfo* const> All() noexcept;
};

extern const TypeInfo ObjectType, BoolType, CharType, Int8Type, UInt8Type, Int16Type, UInt16Type, Int32Type, UInt32Type,
    Int64Type, UInt64Type, FloatType, DoubleType, StringType, DateTimeType, TimeSpanType, GuidType;

class DateTime;
class TimeSpan;
class Guid;

template <class T>
struct TypeFor;

/// The description of a declared type: `TypeOf<List<Ref<UnitDto>>>`. For a `Ref` it is that of its class.
template <class T>
inline constexpr const TypeInfo* TypeOf = TypeFor<T>::Info;

template <class E>
inline constexpr TypeInfo EnumType = {
    .name = EnumSourceOf(E{}).name,
    .kind = TypeKind::Enum,
    .element = TypeOf<std::underlying_type_t<E>>,
    .traits = &TraitsOf<E>,
    .enumTable = &EnumTableOf<E>,
};

template <class T>
struct TypeFor {
    static constexpr const TypeInfo* Make() {
        if constexpr (std::is_enum_v<T>)
            return &EnumType<T>;
        else
            return &T::ThisType;
    }
    static constexpr const TypeInfo* Info = Make();
};

#define VANTREL_BASIC_TYPE(T, Description)                \
    template <>                                           \
    struct TypeFor<T> {                                   \
        static constexpr const TypeInfo* Info = &Description; \
    };
VANTREL_BASIC_TYPE(Object, ObjectType)
VANTREL_BASIC_TYPE(bool, BoolType)
VANTREL_BASIC_TYPE(char16_t, CharType)
VANTREL_BASIC_TYPE(int8_t, Int8Type)
VANTREL_BASIC_TYPE(uint8_t, UInt8Type)
VANTREL_BASIC_TYPE(int16_t, Int16Type)
VANTREL_BASIC_TYPE(uint16_t, UInt16Type)
VANTREL_BASIC_TYPE(int32_t, Int32Type)
VANTREL_BASIC_TYPE(uint32_t, UInt32Type)
VANTREL_BASIC_TYPE(int64_t, Int64Type)
VANTREL_BASIC_TYPE(uint64_t, UInt64Type)
VANTREL_BASIC_TYPE(float, FloatType)
VANTREL_BASIC_TYPE(double, DoubleType)
VANTREL_BASIC_TYPE(String, StringType)
VANTREL_BASIC_TYPE(DateTime, DateTimeType)
VANTREL_BASIC_TYPE(TimeSpan, TimeSpanType)
VANTREL_BASIC_TYPE(Guid, GuidType)
#undef VANTREL_BASIC_TYPE

template <class T>
struct TypeFor<Ref<T>> : TypeFor<std::remove_const_t<T>> {};

template <class T>
struct TypeFor<std::optional<T>> {
    using Optional = std::optional<T>;
    static constexpr TypeInfo Description = {
        .name = "Nullable",
        .kind = TypeKind::Optional,
        .element = TypeOf<T>,
        .traits = &TraitsOf<Optional>,
        .access = [](const void* at) -> void* {
            auto& value = *static_cast<Optional*>(const_cast<void*>(at));
            return value ? &*value : nullptr;
        },
        .emplace = [](void* at) -> void* { return &static_cast<Optional*>(at)->emplace(); },
    };
    static constexpr const TypeInfo* Info = &Description;
};

template <class T>
struct TypeFor<List<T>> {
    static constexpr TypeInfo Description = {
        .name = "List",
        .kind = TypeKind::List,
        .element = TypeOf<T>,
        .traits = &TraitsOf<List<T>>,
        .reset = [](void* at) { *static_cast<List<T>*>(at) = List<T>::New(); },
    };
    static constexpr const TypeInfo* Info = &Description;
};

template <class T>
struct TypeFor<HashSet<T>> {
    static constexpr TypeInfo Description = {
        .name = "HashSet",
        .kind = TypeKind::Set,
        .element = TypeOf<T>,
        .traits = &TraitsOf<HashSet<T>>,
        .reset = [](void* at) { *static_cast<HashSet<T>*>(at) = HashSet<T>::New(); },
        .keyAt = std::max(alignof(uint32_t), alignof(T)),
    };
    static constexpr const TypeInfo* Info = &Description;
};

template <class K, class V>
struct TypeFor<Dictionary<K, V>> {
    using Table = Dictionary<K, V>;
    static constexpr TypeInfo Description = {
        .name = "Dictionary",
        .kind = TypeKind::Dictionary,
        .key = TypeOf<K>,
        .element = TypeOf<V>,
        .traits = &TraitsOf<Table>,
        .reset = [](void* at) { *static_cast<Table*>(at) = Table::New(); },
        .add = [](void* at, void* key) -> void* {
            return static_cast<Table*>(at)->AddDefault(std::move(*static_cast<K*>(key)));
        },
        .keyAt = offsetof(typename Table::Entry, Item.Key),
        .elementAt = offsetof(typename Table::Entry, Item.Value),
    };
    static constexpr const TypeInfo* Info = &Description;
};

}
