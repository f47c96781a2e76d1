#pragma once

#include <cstddef>
#include <cstring>
#include <type_traits>

#include "base/Ref.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// A value of any type that has a TypeInfo, or null. It is for code that passes values without knowing their types:
/// bindings, templates, and calls to classes of the device's platform. It holds a reference to an object, and a copy of
/// anything else.
class Value {
public:
    Value() noexcept = default;
    Value(std::nullptr_t) noexcept {}
    Value(const Value& other);
    Value(Value&& other) noexcept;
    ~Value() { Clear(); }
    Value& operator=(Value other) noexcept;

    template <class T>
    static Value Of(T item) {
        static_assert(sizeof(T) <= sizeof(_data) && alignof(T) <= 8);
        Value value;
        new (value._data) T(std::move(item));
        value._type = TypeOf<T>;
        value._traits = &TraitsOf<T>;
        return value;
    }
    template <class T>
    static Value Of(Ref<T> object) {
        return OfObject(Ref<Object>(const_cast<Object*>(object ? &ObjectOf(object.Get()) : nullptr)));
    }
    static Value Of(const char* text);
    static Value OfObject(Ref<Object> object);
    /// Copies a variable. `type` is its declared type.
    static Value Copy(const TypeInfo& type, const void* item);
    /// Returns the value of a field or property.
    static Value Get(const Object& object, const MemberInfo& member);
    /// Sets a field or property. Numbers are converted to the type of the member, and texts to enumerations. Throws if
    /// the value can't be converted.
    static void Set(Object& object, const MemberInfo& member, const Value& value);

    bool IsNull() const noexcept { return !_type; }
    /// The type of the value, or null if there is no value. For an object, this is the class with which it was created,
    /// even if the value comes from a variable of a base class.
    const TypeInfo* Type() const noexcept { return _type; }

    /// Converts the value to a T. Numbers can be converted to other number types, and objects can be cast to their
    /// classes and interfaces. Throws `InvalidCastException` for anything else. An empty value becomes null, if T can
    /// be null.
    template <class T>
    T To() const {
        if constexpr (std::is_same_v<T, Value>) {
            return *this;
        } else {
            alignas(T) std::byte place[sizeof(T)];
            Convert(*TypeOf<T>, place);
            T result(std::move(*reinterpret_cast<T*>(place)));
            reinterpret_cast<T*>(place)->~T();
            return result;
        }
    }
    Ref<Object> ToObject() const;
    /// Returns the value as text, or "" if it is empty.
    String ToString() const;

private:
    /// Converts the value to this type. Creates the result at `to`, in uninitialised memory.
    void Convert(const TypeInfo& type, void* to) const;
    void Clear() noexcept;

    const TypeInfo* _type = nullptr;
    const ElementTraits* _traits = nullptr;
    alignas(8) std::byte _data[16] = {};
};

}
