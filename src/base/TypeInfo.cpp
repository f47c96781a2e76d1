#include "base/TypeInfo.h"

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Guid.h"
#include "base/Registry.h"
#include "base/String.h"

namespace vantrel {

#define VANTREL_BASIC(Description, T, Name, Full, Kind) \
    constinit const TypeInfo Description = {            \
        .name = Name, .fullName = Full, .kind = TypeKind::Kind, .traits = &TraitsOf<T>};
VANTREL_BASIC(BoolType, bool, "Boolean", "System.Boolean", Bool)
VANTREL_BASIC(CharType, char16_t, "Char", "System.Char", Char)
VANTREL_BASIC(Int8Type, int8_t, "SByte", "System.SByte", Int8)
VANTREL_BASIC(UInt8Type, uint8_t, "Byte", "System.Byte", UInt8)
VANTREL_BASIC(Int16Type, int16_t, "Int16", "System.Int16", Int16)
VANTREL_BASIC(UInt16Type, uint16_t, "UInt16", "System.UInt16", UInt16)
VANTREL_BASIC(Int32Type, int32_t, "Int32", "System.Int32", Int32)
VANTREL_BASIC(UInt32Type, uint32_t, "UInt32", "System.UInt32", UInt32)
VANTREL_BASIC(Int64Type, int64_t, "Int64", "System.Int64", Int64)
VANTREL_BASIC(UInt64Type, uint64_t, "UInt64", "System.UInt64", UInt64)
VANTREL_BASIC(FloatType, float, "Single", "System.Single", Float)
VANTREL_BASIC(DoubleType, double, "Double", "System.Double", Double)
VANTREL_BASIC(StringType, String, "String", "System.String", String)
VANTREL_BASIC(DateTimeType, DateTime, "DateTime", "System.DateTime", DateTime)
VANTREL_BASIC(TimeSpanType, TimeSpan, "TimeSpan", "System.TimeSpan", TimeSpan)
VANTREL_BASIC(GuidType, Guid, "Guid", "System.Guid", Guid)
#undef VANTREL_BASIC

constinit const TypeInfo ObjectType = {
    .name = "Object",
    .fullName = "System.Object",
    .kind = TypeKind::Class,
    .create = [] { return static_cast<Object*>(New<Object>().Detach()); },
    .fromObject = [](Object* object) -> void* { return object; },
};

namespace {

struct Names {
    Dictionary<String, const TypeInfo*> full = Dictionary<String, const TypeInfo*>::New();
    // The types by their short name. The value is null if several types have the same short name.
    Dictionary<String, const TypeInfo*> brief = Dictionary<String, const TypeInfo*>::New();

    Names() {
        for (const auto* type : Registered<TypeInfo>()) {
            full.Set(type->FullName(), type);
            if (!brief.TryAdd(type->name, type)) brief.Set(type->name, nullptr);
        }
    }
};

const Names& Known() {
    static const Names& names = *new Names();
    return names;
}

}

const TypeInfo& Object::GetType() const { return ObjectType; }

String TypeInfo::FullName() const { return fullName ? fullName : name; }

bool TypeInfo::Is(const TypeInfo& other) const noexcept {
    for (const auto* type = this; type; type = type->base)
        if (type == &other) return true;
    return &other == &ObjectType;
}

const MemberInfo* TypeInfo::FindMember(std::string_view wanted) const noexcept {
    for (const auto* type = this; type; type = type->base)
        for (const auto& member : type->members)
            if (wanted == member.name) return &member;
    return nullptr;
}

const TypeInfo* Types::Find(std::string_view fullName) { return Known().full.GetValueOrDefault(fullName); }

const TypeInfo* Types::FindShort(std::string_view name) { return Known().brief.GetValueOrDefault(name); }

}
