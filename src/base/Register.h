#pragma once

#include <cstddef>
#include <tuple>
#include <utility>

#include "base/Registry.h"
#include "base/TypeInfo.h"
#include "base/Value.h"

/// \file
/// Macros that describe a class and its members by name. JSON, templates and bindings use these descriptions. Use the
/// macros only in the source file of the class:
///
///     VANTREL_TYPE(UnitDto, Object,
///         FIELD(Id, "i"),              // named "i" in JSON
///         FIELD(Comment),              // has the same name in JSON
///         PROPERTY(Owner, "o"),        // is written after all fields
///         COMPUTED(Speed, "s"),        // calls Speed() to write it and SetSpeed(value), if that exists, to read it
///         HIDDEN(Selected),            // can be found by name, but isn't part of the JSON
///         METHOD(OnClick))
///
/// The body of the class contains `VANTREL_OBJECT(UnitDto)`.

namespace vantrel::registration {

constexpr MemberInfo Stored(const char* name, MemberKind kind, const TypeInfo* type, size_t offset,
                            std::string_view json, std::string_view prefix) {
    return {.name = name, .json = json, .prefix = prefix, .type = type, .offset = static_cast<uint32_t>(offset),
            .kind = kind, .readable = true, .writable = true};
}

constexpr MemberInfo SkippingKeys(MemberInfo member, const char* keys) {
    member.skipKeys = keys;
    return member;
}

template <class T>
constexpr MemberInfo Computed(const char* name, std::string_view json, std::string_view prefix,
                              void (*get)(const void*, void*), void (*set)(void*, void*)) {
    return {.name = name, .json = json, .prefix = prefix, .type = TypeOf<T>, .kind = MemberKind::Property,
            .readable = true, .writable = set != nullptr, .get = get, .set = set};
}

template <class Method>
struct MethodOf;
/// Describes a method, so that it can be called by its name. For example, the template of a screen names the method
/// that a button calls. Contains the types of the parameters and of the result, and a function that calls the method.
template <class R, class T, class... Args>
struct MethodOf<R (T::*)(Args...)> {
    // One element more than parameters, because an array can't be empty.
    static constexpr const TypeInfo* Parameters[sizeof...(Args) + 1] = {TypeOf<std::remove_cvref_t<Args>>...};

    /// Calls the method with `args`, which are converted to the types of its parameters. Stores the result in `result`,
    /// or drops it if `result` is null.
    template <auto Method, class Self>
    static void Call(void* object, const Value* args, Value* result) {
        [&]<size_t... I>(std::index_sequence<I...>) {
            auto& self = *static_cast<Self*>(object);
            if constexpr (std::is_void_v<R>)
                (self.*Method)(args[I].template To<std::remove_cvref_t<Args>>()...);
            else if (auto value = (self.*Method)(args[I].template To<std::remove_cvref_t<Args>>()...); result)
                *result = Value::Of(std::move(value));
        }(std::index_sequence_for<Args...>());
    }
    static constexpr const TypeInfo* Result() {
        if constexpr (std::is_void_v<R>)
            return nullptr;
        else
            return TypeOf<std::remove_cvref_t<R>>;
    }
    static constexpr std::span<const TypeInfo* const> ParameterTypes() { return {Parameters, sizeof...(Args)}; }
};
template <class R, class T, class... Args>
struct MethodOf<R (T::*)(Args...) const> : MethodOf<R (T::*)(Args...)> {};

template <auto Method, class Self>
constexpr MemberInfo Callable(const char* name) {
    using Of = MethodOf<decltype(Method)>;
    return {.name = name, .type = Of::Result(), .kind = MemberKind::Method,
            .call = &Of::template Call<Method, Self>, .parameters = Of::ParameterTypes()};
}

/// Returns "Inner" for "Outer::Inner".
constexpr const char* ShortName(const char* name) {
    const char* last = name;
    for (; *name; ++name)
        if (*name == ':') last = name + 1;
    return last;
}

template <class T>
Object* Create() {
    return New<T>().Detach();
}

/// Creates the description of a class for VANTREL_TYPE. Abstract classes, and classes without a default constructor,
/// can't be created by their name.
template <class T, class Base>
constexpr TypeInfo Class(const char* name, std::span<const MemberInfo> members) {
    static_assert(std::is_base_of_v<Base, T>);
    TypeInfo type = {
        .name = name, .kind = TypeKind::Class, .isAbstract = std::is_abstract_v<T>, .members = members};
    if constexpr (!std::is_same_v<Base, Object>) type.base = &Base::ThisType;
    if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>) type.create = &Create<T>;
    type.fromObject = [](Object* object) -> void* { return dynamic_cast<T*>(object); };
    return type;
}

}

#define VANTREL_FIRST(First, ...) First
#define VANTREL_JSON_NAME(Name, ...) VANTREL_FIRST(__VA_OPT__(__VA_ARGS__, ) #Name)
#define VANTREL_STORED(Kind, Name, Json) \
    ::vantrel::registration::Stored(#Name, ::vantrel::MemberKind::Kind, ::vantrel::TypeOf<decltype(Self::Name)>, \
                                    offsetof(Self, Name), Json, ",\"" Json "\":")

#define FIELD(Name, ...) VANTREL_STORED(Field, Name, VANTREL_JSON_NAME(Name, __VA_ARGS__))
#define PROPERTY(Name, ...) VANTREL_STORED(Property, Name, VANTREL_JSON_NAME(Name, __VA_ARGS__))
#define HIDDEN(Name)                                                                                             \
    ::vantrel::registration::Stored(#Name, ::vantrel::MemberKind::Field, ::vantrel::TypeOf<decltype(Self::Name)>, \
                                    offsetof(Self, Name), {}, {})
/// Excludes members of nested records from the JSON. With `SKIPPING(FIELD(Notes, "z"), "z,p")`, the records in `Notes`
/// are written without the members that are named "z" and "p" in JSON.
#define SKIPPING(Member, Keys) ::vantrel::registration::SkippingKeys(Member, Keys)
#define COMPUTED(Name, ...)                                                                                          \
    ::vantrel::registration::Computed<std::remove_cvref_t<decltype(std::declval<Self&>().Name())>>(                  \
        #Name, VANTREL_JSON_NAME(Name, __VA_ARGS__), ",\"" VANTREL_JSON_NAME(Name, __VA_ARGS__) "\":",               \
        [](const void* object, void* to) {                                                                           \
            using Result = std::remove_cvref_t<decltype(std::declval<Self&>().Name())>;                              \
            new (to) Result(static_cast<Self*>(const_cast<void*>(object))->Name());                                  \
        },                                                                                                           \
        []<class S>(S*) -> void (*)(void*, void*) {                                                                  \
            using Result = std::remove_cvref_t<decltype(std::declval<S&>().Name())>;                                 \
            if constexpr (requires(S& self, Result value) { self.Set##Name(value); })                                \
                return [](void* object, void* from) {                                                                \
                    static_cast<S*>(object)->Set##Name(std::move(*static_cast<Result*>(from)));                      \
                };                                                                                                   \
            else                                                                                                     \
                return nullptr;                                                                                      \
        }(static_cast<Self*>(nullptr)))
#define METHOD(Name) ::vantrel::registration::Callable<&Self::Name, Self>(#Name)

/// Describes a class: the class, its base class (or `Object`), and its members.
#define VANTREL_TYPE(Type, Base, ...)                                                                            \
    struct Type::TypeTable {                                                                                     \
        using Self = Type;                                                                                       \
        static constexpr ::vantrel::MemberInfo Members[] = {__VA_ARGS__ __VA_OPT__(, ) {}};                      \
    };                                                                                                           \
    constinit const ::vantrel::TypeInfo Type::ThisType = ::vantrel::registration::Class<Type, Base>(             \
        ::vantrel::registration::ShortName(#Type), {TypeTable::Members, std::size(TypeTable::Members) - 1});     \
    const ::vantrel::TypeInfo& Type::GetType() const { return ThisType; }                                        \
    VANTREL_REGISTER(Type::ThisType)

/// Describes a small struct that templates and bindings use as a value, such as a position or a colour. The body of the
/// struct declares `static const TypeInfo ThisType;`.
#define VANTREL_STRUCT(Type, ...)                                                                 \
    struct Type##TypeTable {                                                                      \
        using Self = Type;                                                                        \
        static constexpr ::vantrel::MemberInfo Members[] = {__VA_ARGS__};                         \
    };                                                                                            \
    constinit const ::vantrel::TypeInfo Type::ThisType = {.name = #Type,                          \
                                                          .kind = ::vantrel::TypeKind::Struct,    \
                                                          .traits = &::vantrel::TraitsOf<Type>,   \
                                                          .members = Type##TypeTable::Members};

#define VANTREL_UNPACKED(...) __VA_ARGS__
/// Describes a class template. Put it after the class in the header. Each instance of the template becomes a type of
/// its own. `Types::Find` doesn't find these types.
///
///     template <class T>
///     class RequestDto : public Object {
///         VANTREL_OBJECT(RequestDto)
///         Held<T> Input;
///     };
///     VANTREL_TEMPLATE_TYPE((class T), RequestDto, (T), Object,
///         FIELD(Input, "o"))
#define VANTREL_TEMPLATE_TYPE(Parameters, Type, Arguments, Base, ...)                                            \
    template <VANTREL_UNPACKED Parameters>                                                                       \
    struct Type<VANTREL_UNPACKED Arguments>::TypeTable {                                                         \
        using Self = Type<VANTREL_UNPACKED Arguments>;                                                           \
        static constexpr ::vantrel::MemberInfo Members[] = {__VA_ARGS__ __VA_OPT__(, ) {}};                      \
    };                                                                                                           \
    template <VANTREL_UNPACKED Parameters>                                                                       \
    constinit const ::vantrel::TypeInfo Type<VANTREL_UNPACKED Arguments>::ThisType =                             \
        ::vantrel::registration::Class<Type<VANTREL_UNPACKED Arguments>, Base>(                                  \
            ::vantrel::registration::ShortName(#Type), {TypeTable::Members, std::size(TypeTable::Members) - 1}); \
    template <VANTREL_UNPACKED Parameters>                                                                       \
    const ::vantrel::TypeInfo& Type<VANTREL_UNPACKED Arguments>::GetType() const {                               \
        return ThisType;                                                                                         \
    }
