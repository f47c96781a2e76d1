/*
 * Defines the constant descriptions of the basic types and of `Object`, and finds types and
 * members by name. Type lookups use a table that is filled once from the registered types, while
 * member lookups walk the chain of base classes. Both try the given name first, and only then what
 * `CurrentName` returns for it.
 */
#include "base/TypeInfo.h"

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/FormerNames.h"
#include "base/Guid.h"
#include "base/Registry.h"
#include "base/String.h"

namespace vantrel {

#define VANTREL_BASIC(Description, T, Name, Kind) \
    constinit const TypeInfo Description = {.name = Name, .kind = TypeKind::Kind, .traits = &TraitsOf<T>};
VANTREL_BASIC(BoolType, bool, "Boolean", Bool)
VANTREL_BASIC(CharType, char16_t, "Char", Char)
VANTREL_BASIC(Int8Type, int8_t, "SByte", Int8)
VANTREL_BASIC(UInt8Type, uint8_t, "Byte", UInt8)
VANTREL_BASIC(Int16Type, int16_t, "Int16", Int16)
VANTREL_BASIC(UInt16Type, uint16_t, "UInt16", UInt16)
VANTREL_BASIC(Int32Type, int32_t, "Int32", Int32)
VANTREL_BASIC(UInt32Type, uint32_t, "UInt32", UInt32)
VANTREL_BASIC(Int64Type, int64_t, "Int64", Int64)
VANTREL_BASIC(UInt64Type, uint64_t, "UInt64", UInt64)
VANTREL_BASIC(FloatType, float, "Single", Float)
VANTREL_BASIC(DoubleType, double, "Double", Double)
VANTREL_BASIC(StringType, String, "String", String)
VANTREL_BASIC(DateTimeType, DateTime, "DateTime", DateTime)
VANTREL_BASIC(TimeSpanType, TimeSpan, "TimeSpan", TimeSpan)
VANTREL_BASIC(GuidType, Guid, "Guid", Guid)
#undef VANTREL_BASIC

constinit const TypeInfo ObjectType = {
    .name = "Object",
    .kind = TypeKind::Class,
    .create = [] { return static_cast<Object*>(New<Object>().Detach()); },
    .fromObject = [](Object* object) -> void* { return object; },
};

namespace {

using Names = Dictionary<String, const TypeInfo*>;

/// Returns the types by their name. The value is null if several types have the same name.
const Names& Known() {
    // Filled on the first call, so a type registered later isn't found. The table is never freed
    // and stays usable during shutdown.
    static const Names& names = *[] {
        auto* all = new Names(Names::New());
        // The null entry keeps the name taken, so a third type with this name can't be added
        // either.
        for (const auto* type : Registered<TypeInfo>())
            if (!all->TryAdd(type->name, type)) all->Set(type->name, nullptr);
        return all;
    }();
    return names;
}

}

const TypeInfo& Object::GetType() const { return ObjectType; }

String TypeInfo::Name() const { return name; }

bool TypeInfo::Is(const TypeInfo& other) const noexcept {
    // Compares addresses, so a type needs exactly one description.
    for (const auto* type = this; type; type = type->base)
        if (type == &other) return true;
    // Also true for types without a base, such as Int32.
    return &other == &ObjectType;
}

const MemberInfo* TypeInfo::FindMember(std::string_view wanted) const noexcept {
    for (const auto* type = this; type; type = type->base)
        for (const auto& member : type->members)
            if (wanted == member.name) return &member;
    const auto current = CurrentName(wanted);
    // Searches again from the most derived type. This follows several renames in a row, but ends
    // only if they don't form a circle.
    return current.empty() ? nullptr : FindMember(current);
}

const TypeInfo* Types::Find(std::string_view name) {
    if (const auto* found = Known().GetValueOrDefault(name)) return found;
    // Names with a null entry get here too. Unlike `FindMember`, this follows a single rename.
    return Known().GetValueOrDefault(CurrentName(name));
}

}
