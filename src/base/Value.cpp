#include "base/Value.h"

#include <charconv>
#include <cmath>

#include "base/DateTime.h"
#include "base/Exception.h"
#include "base/Guid.h"
#include "base/Number.h"
#include "base/String.h"

namespace vantrel {

namespace {

bool IsWhole(TypeKind kind) { return kind <= TypeKind::UInt64 || kind == TypeKind::Enum; }
bool IsNumber(TypeKind kind) { return kind <= TypeKind::Double || kind == TypeKind::Enum; }

const TypeInfo& NumberType(const TypeInfo& type) { return type.kind == TypeKind::Enum ? *type.element : type; }

/// Reads an integer, a bool or an enum of this type from memory. Cuts off the fraction of a real number.
int64_t ReadWhole(const TypeInfo& type, const void* at) {
    switch (NumberType(type).kind) {
    case TypeKind::Bool: return *static_cast<const bool*>(at);
    case TypeKind::Char:
    case TypeKind::UInt16: return *static_cast<const uint16_t*>(at);
    case TypeKind::Int8: return *static_cast<const int8_t*>(at);
    case TypeKind::UInt8: return *static_cast<const uint8_t*>(at);
    case TypeKind::Int16: return *static_cast<const int16_t*>(at);
    case TypeKind::Int32: return *static_cast<const int32_t*>(at);
    case TypeKind::UInt32: return *static_cast<const uint32_t*>(at);
    case TypeKind::Float: return ToInt64(*static_cast<const float*>(at));
    case TypeKind::Double: return ToInt64(*static_cast<const double*>(at));
    default: return *static_cast<const int64_t*>(at);  // Int64 and UInt64
    }
}

double ReadReal(const TypeInfo& type, const void* at) {
    if (type.kind == TypeKind::Float) return *static_cast<const float*>(at);
    if (type.kind == TypeKind::Double) return *static_cast<const double*>(at);
    if (type.kind == TypeKind::UInt64) return static_cast<double>(*static_cast<const uint64_t*>(at));
    return static_cast<double>(ReadWhole(type, at));
}

/// Writes an integer, a bool or an enum of this type to memory. Bits that don't fit are lost.
void WriteWhole(const TypeInfo& type, void* to, int64_t value) {
    switch (NumberType(type).kind) {
    case TypeKind::Bool: *static_cast<bool*>(to) = value != 0; break;
    case TypeKind::Int8:
    case TypeKind::UInt8: *static_cast<uint8_t*>(to) = static_cast<uint8_t>(value); break;
    case TypeKind::Char:
    case TypeKind::Int16:
    case TypeKind::UInt16: *static_cast<uint16_t*>(to) = static_cast<uint16_t>(value); break;
    case TypeKind::Int32:
    case TypeKind::UInt32: *static_cast<uint32_t*>(to) = static_cast<uint32_t>(value); break;
    default: *static_cast<int64_t*>(to) = value; break;  // Int64 and UInt64
    }
}

void CopyTo(const ElementTraits& traits, void* to, const void* from) {
    if (traits.copy)
        traits.copy(to, from, 1);
    else
        std::memcpy(to, from, traits.size);
}

}

Value::Value(const Value& other) : _type(other._type), _traits(other._traits) {
    if (_traits) CopyTo(*_traits, _data, other._data);
}

/// Takes over the value of `other`, which becomes empty.
Value::Value(Value&& other) noexcept : _type(other._type), _traits(other._traits) {
    if (!_traits) return;
    if (_traits->move)
        _traits->move(_data, other._data, 1);
    else
        std::memcpy(_data, other._data, _traits->size);
    other._type = nullptr;
    other._traits = nullptr;
}

Value& Value::operator=(Value other) noexcept {
    Clear();
    new (this) Value(std::move(other));
    return *this;
}

void Value::Clear() noexcept {
    if (_traits && _traits->destroy) _traits->destroy(_data, 1);
    _type = nullptr;
    _traits = nullptr;
}

Value Value::Of(const char* text) { return text ? Of(String(text)) : Value(); }

Value Value::OfObject(Ref<Object> object) {
    Value value;
    if (!object) return value;
    value._type = &object->GetType();
    value._traits = &TraitsOf<Ref<Object>>;
    new (value._data) Ref<Object>(std::move(object));
    return value;
}

/// An object isn't copied: the result refers to it. Null references and empty optional values become an empty `Value`.
Value Value::Copy(const TypeInfo& type, const void* item) {
    if (type.IsReference()) {
        auto* target = *static_cast<RefTarget* const*>(item);
        return OfObject(const_cast<Object*>(target ? &target->AsObject() : nullptr));
    }
    if (type.kind == TypeKind::Optional) {
        const auto* held = type.access(item);
        return held ? Copy(*type.element, held) : Value();
    }
    // A `Link` is a struct that refers to an object, so return this object. Only links have a `refer` function.
    if (type.refer) return OfObject(static_cast<Object*>(type.access(item)));
    if (type.kind == TypeKind::String && static_cast<const String*>(item)->IsNull()) return {};
    if (type.traits->size > sizeof(_data)) throw NotSupportedException(type.Name());
    Value value;
    CopyTo(*type.traits, value._data, item);
    value._type = &type;
    value._traits = type.traits;
    return value;
}

/// A field is copied from the object's memory. A computed property has a `get` function, which creates the value in
/// `place`.
Value Value::Get(const Object& object, const MemberInfo& member) {
    if (!member.readable) throw InvalidOperationException(String("Not readable: ") + member.name);
    if (member.IsStored()) return Copy(*member.type, reinterpret_cast<const std::byte*>(&object) + member.offset);
    alignas(8) std::byte place[sizeof(_data)];
    const auto& traits = member.type->Variable();  // the size of a variable of this type, and how to destroy it
    if (traits.size > sizeof(place)) throw NotSupportedException(member.type->Name());
    member.get(&object, place);
    Value value = Copy(*member.type, place);
    if (traits.destroy) traits.destroy(place, 1);
    return value;
}

/// First converts the value to the type of the member, and stores the result in `place`.
void Value::Set(Object& object, const MemberInfo& member, const Value& value) {
    if (!member.writable) throw InvalidOperationException(String("Not writable: ") + member.name);
    const auto& traits = member.type->Variable();
    if (traits.size > sizeof(_data)) throw NotSupportedException(member.type->Name());
    alignas(8) std::byte place[sizeof(_data)];
    value.Convert(*member.type, place);
    if (member.IsStored()) {
        // Destroy the old value last, because its destructor may use the object.
        auto* at = reinterpret_cast<std::byte*>(&object) + member.offset;
        std::byte old[sizeof(_data)];
        if (traits.move) {
            traits.move(old, at, 1);
            traits.move(at, place, 1);
        } else {
            std::memcpy(old, at, traits.size);
            std::memcpy(at, place, traits.size);
        }
        if (traits.destroy) traits.destroy(old, 1);
    } else {
        member.set(&object, place);
        if (traits.destroy) traits.destroy(place, 1);
    }
}

void Value::Convert(const TypeInfo& type, void* to) const {
    if (type.IsReference()) {
        void* target = nullptr;
        if (_type) {
            if (_type->kind != TypeKind::Class) ThrowInvalidCast();
            auto& object = *reinterpret_cast<const Ref<Object>*>(_data);
            target = type.fromObject(object.Get());
            if (!target) ThrowInvalidCast();
            object->AddRef();
        }
        *static_cast<void**>(to) = target;
        return;
    }
    if (type.kind == TypeKind::Optional) {
        if (type.traits->construct)
            type.traits->construct(to, 1);
        else
            std::memset(to, 0, type.traits->size);
        if (!_type) return;
        // An optional contains only small plain values, such as numbers and dates. So the value fits into this buffer,
        // and its bytes can be copied.
        alignas(8) std::byte place[sizeof(_data)];
        Convert(*type.element, place);
        std::memcpy(type.emplace(to), place, type.element->traits->size);
        return;
    }
    if (type.refer) {
        std::memset(to, 0, type.traits->size);
        if (!type.refer(to, ToObject().Get())) ThrowInvalidCast();
        return;
    }
    if (_type == &type) return CopyTo(*_traits, to, _data);
    if (!_type) {
        if (!type.IsNullable()) ThrowNullReference();
        std::memset(to, 0, type.traits->size);  // null texts and collections consist of zero bytes
        return;
    }
    if (_type->kind == type.kind && type.kind >= TypeKind::List) {
        // A `List<Ref<T>>` can be copied to a `List<Ref<const T>>`, because both are stored in the same way. But each
        // has a `TypeInfo` of its own. So compare the types of the elements, which are the same.
        if (_type->element != type.element || _type->key != type.key) ThrowInvalidCast();
        // A `CachedList` begins with its `List`, so it can be copied to a `List`, but not the other way round.
        if (_traits->size < type.traits->size) ThrowInvalidCast();
        return CopyTo(*type.traits, to, _data);
    }
    if (type.kind == TypeKind::Enum && _type->kind == TypeKind::String)
        return WriteWhole(type, to, type.enumTable().Parse(reinterpret_cast<const String*>(_data)->View()));
    if (IsNumber(_type->kind) && IsNumber(type.kind)) {
        if (type.kind == TypeKind::Double)
            *static_cast<double*>(to) = ReadReal(*_type, _data);
        else if (type.kind == TypeKind::Float)
            *static_cast<float*>(to) = static_cast<float>(ReadReal(*_type, _data));
        else
            WriteWhole(type, to, ReadWhole(*_type, _data));
        return;
    }
    ThrowInvalidCast();
}

Ref<Object> Value::ToObject() const {
    if (!_type) return nullptr;
    if (_type->kind != TypeKind::Class) ThrowInvalidCast();
    return *reinterpret_cast<const Ref<Object>*>(_data);
}

String Value::ToString() const {
    if (!_type) return "";
    switch (_type->kind) {
    case TypeKind::Bool: return *reinterpret_cast<const bool*>(_data) ? "True" : "False";
    case TypeKind::Float: return vantrel::ToString(*reinterpret_cast<const float*>(_data));
    case TypeKind::Double: return vantrel::ToString(*reinterpret_cast<const double*>(_data));
    case TypeKind::UInt64: return vantrel::ToString(*reinterpret_cast<const uint64_t*>(_data));
    case TypeKind::String: return *reinterpret_cast<const String*>(_data);
    case TypeKind::DateTime: return reinterpret_cast<const DateTime*>(_data)->ToString();
    case TypeKind::TimeSpan: return reinterpret_cast<const TimeSpan*>(_data)->ToString();
    case TypeKind::Guid: return reinterpret_cast<const Guid*>(_data)->ToString();
    case TypeKind::Enum: return _type->enumTable().NameOf(ReadWhole(*_type, _data));
    case TypeKind::Class: return ToObject()->ToString();
    default: return IsWhole(_type->kind) ? vantrel::ToString(ReadWhole(*_type, _data)) : _type->Name();
    }
}

}
