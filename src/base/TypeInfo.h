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
    Struct,      // a value described by VANTREL_STRUCT
    Class,       // held by a `Ref`
    Interface,   // held by a `Ref`
    Optional,    // std::optional of `element`
    List,        // of `element`
    Set,         // of `element`
    Dictionary,  // from `key` to `element`
};

enum class MemberKind : uint8_t { Field, Property, Method };

/// Describes one field, property or method of a type. VANTREL_TYPE creates these descriptions.
struct MemberInfo {
    const char* name;
    std::string_view json;    // name in JSON; empty if the member isn't part of the JSON
    std::string_view prefix;  // the text `,"json":` for writing
    const TypeInfo* type;     // declared type; for a method the type of its result, or null
    uint32_t offset;          // position in the object, for a stored member
    MemberKind kind;
    bool readable;
    bool writable;
    const char* skipKeys;  // comma-separated JSON names to leave out everywhere below this member
    // Only for computed properties. `get` calls the getter, and creates its result at `to`, in uninitialised memory.
    // `set` passes the value at `from` to the setter. It may move this value away, so the caller can then only destroy
    // it.
    void (*get)(const void* object, void* to);
    void (*set)(void* object, void* from);
    // Only for methods. `args` has one value for each type in `parameters`.
    void (*call)(void* object, const Value* args, Value* result);
    std::span<const TypeInfo* const> parameters;

    bool IsStored() const noexcept { return kind != MemberKind::Method && !get; }
};

/// Describes a type at run time, for code that handles many types: JSON, templates and bindings. The descriptions are
/// constants. Types such as lists and optionals get theirs automatically.
///
/// Some members are only for certain kinds of types, such as "List" or "Enum". The comment of such a member names these
/// kinds. For all other kinds, the member is null.
struct TypeInfo {
    const char* name;  // without namespace
    TypeKind kind;
    bool isAbstract;
    const TypeInfo* base;     // the base class; null if that is `Object`
    const TypeInfo* key;      // Dictionary
    const TypeInfo* element;  // List, Set, Optional; Dictionary: type of the values
    const ElementTraits* traits;  // how to copy and destroy a variable; null for Class and Interface, see Variable()
    std::span<const MemberInfo> members;  // without those of `base`

    Object* (*create)();              // Class: creates an object with one reference; null if the class is abstract
    void* (*fromObject)(Object*);     // Class, Interface: casts an object to this type; may return null
    void* (*access)(const void*);     // Optional: returns the value, or null; see `refer`
    void* (*emplace)(void*);          // Optional: creates a default value and returns it
    // Only for `Link`, a struct that refers to a scene node, a component or an asset. `refer` sets the link to this
    // object. Returns false if the object has the wrong type. To get the object of a link, call `access`.
    bool (*refer)(void* reference, Object* object);
    void (*reset)(void* collection);  // List, Set, Dictionary: replaces it by a new empty one
    // Only for Dictionary: adds a key with a default value. Returns the address of this value, or null if the key
    // exists already.
    void* (*add)(void* dictionary, void* key);
    void (*filled)(void* collection);            // List: called after its elements were replaced; may be null
    const EnumTable& (*enumTable)();             // Enum; `element` is the type of its numbers
    uint16_t keyAt;                              // Set, Dictionary: position of the key in an entry
    uint16_t elementAt;                          // Dictionary: position of the value in an entry

    /// Caches the plans of this type for JSON. There is one for reading and one for writing. Each of them exists twice:
    /// for JSON with the short names, such as "i", and for JSON with the names of the code, such as "Id".
    /// `JsonPlan::Slot()` returns the index of a plan. It is null until `JsonPlan::Of()` needs this plan for the first
    /// time.
    mutable const void* plans[4] = {};

    /// Describes how a variable of this type is stored. Objects and interfaces are stored as a `Ref`.
    const ElementTraits& Variable() const noexcept { return traits ? *traits : TraitsOf<Ref<Object>>; }
    String Name() const;
    bool IsNullable() const noexcept { return kind >= TypeKind::Class || kind == TypeKind::String; }
    /// Returns true if variables of this type are a `Ref` to an object.
    bool IsReference() const noexcept { return kind == TypeKind::Class || kind == TypeKind::Interface; }
    bool Is(const TypeInfo& other) const noexcept;
    /// Finds a member by its name in the code. Members of derived classes come before those of their base classes.
    /// Returns null if there is none.
    const MemberInfo* FindMember(std::string_view name) const noexcept;
};

/// Finds types by their name. Only types with a VANTREL_TYPE are known.
class Types {
public:
    /// Returns null if there is no type with this name, or if there are several.
    static const TypeInfo* Find(std::string_view name);
};

extern const TypeInfo ObjectType, BoolType, CharType, Int8Type, UInt8Type, Int16Type, UInt16Type, Int32Type, UInt32Type,
    Int64Type, UInt64Type, FloatType, DoubleType, StringType, DateTimeType, TimeSpanType, GuidType;

class DateTime;
class TimeSpan;
class Guid;

template <class T>
struct TypeFor;

/// The description of a declared type: `TypeOf<List<Ref<UnitDto>>>`. For a `Ref` this is the description of its class.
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
