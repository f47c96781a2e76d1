#pragma once

#include <cstddef>
#include <cstring>
#include <type_traits>

#include "base/Ref.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// A value of any registered type, or nothing: what passes between places that know each other by name only, as
/// bindings, templates and the device's plugins do. Objects are held by reference.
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
    /// A copy of a member's value, given its declared type.
    static Value Copy(const TypeInfo& type, const void* item);
    /// The value of a field or property of an object.
    static Value Get(const Object& object, const MemberInfo& member);
    /// Stores into a field or property; converts numbers, and texts to enumerations. Throws when it can't be.
    static void Set(Object& object, const MemberInfo& member, const Value& value);

    bool IsNull() const noexcept { return !_type; }
    /// Of an object its run-time type; null for nothing.
    const TypeInfo* Type() const noexcept { return _type; }

    /// The value as a T: itself, or a number of another kind, or an object seen as T's class. Throws
    /// `InvalidCastException` otherwise; nothing gives an absent T where T can be absent.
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
    /// The text shown for it; "" for nothing.
    String ToString() const;

private:
    /// Builds the value as `type` in raw memory.
    void Convert(const TypeInfo& type, void* to) const;
    void Clear() noexcept;

    const TypeInfo* _type = nullptr;
    const ElementTraits* _traits = nullptr;
    alignas(8) std::byte _data[16] = {};
};

}
