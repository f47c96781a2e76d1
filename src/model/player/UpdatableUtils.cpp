/*
 * Copies and hashes objects by walking their type descriptions at run time, so that classes need
 * no code of their own for this. Both walks go through the members of the type and then those of
 * its base types, and use only stored members. Copying is shallow, whereas hashing follows
 * references into other objects. The timing functions serve the merge templates in the header,
 * which measure each merge of two existing objects.
 */
#include "model/player/UpdatableUtils.h"

#include "core/LogManager.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("UpdatableUtils");

static constexpr int64_t SlowMs = 31;

int64_t UpdatableUtils::Milliseconds() { return System::Clock().Elapsed().Ticks() / TimeSpan::TicksPerMillisecond; }

// `start` must come from Milliseconds(). The time includes nested merges, so one slow inner object
// can cause warnings for its owners too.
void UpdatableUtils::CheckTime(const TypeInfo& type, int64_t start) {
    const int64_t taken = Milliseconds() - start;
    if (taken >= SlowMs) Log.WarnFormat("{0} update (too slow): {1} ms", type.name, taken);
}

void UpdatableUtils::CopyMembers(const TypeInfo& type, Object* to, const Object* from) {
    // This check is essential: CopyMember() destroys the old value first, which would destroy the
    // source if both were the same object.
    if (to == from) return;
    for (const auto* each = &type; each; each = each->base)
        for (const auto& member : each->members)
            if (member.IsStored()) CopyMember(member, to, from);
}

/// Copies one member of an object. The type of the member is only known at run time, so its `traits` contain the
/// functions that destroy the old value and copy the new one. They are null for plain memory.
void UpdatableUtils::CopyMember(const MemberInfo& member, Object* to, const Object* from) {
    auto* target = reinterpret_cast<std::byte*>(to) + member.offset;
    const auto* source = reinterpret_cast<const std::byte*>(from) + member.offset;
    const auto& traits = member.type->Variable();
    if (traits.destroy) traits.destroy(target, 1);
    if (traits.copy)
        traits.copy(target, source, 1);
    else
        std::memcpy(target, source, traits.size);
}

/// Returns the hash of the variable at this address, including all objects to which it refers. The hash of null is 0.
static int32_t CalcHash(const TypeInfo& type, const void* at) {
    int32_t hash = 0;
    // The multiplication makes the order count: parts with the hashes 1 and 2 give 399, but 2 and
    // 1 give 795. Nothing records visited objects, so stored references must not form a cycle.
    const auto add = [&](const TypeInfo& type, const void* at) { hash = hash * 397 ^ CalcHash(type, at); };
    const auto addMembers = [&](const TypeInfo& type, const void* record) {
        for (const auto* each = &type; each; each = each->base)
            for (const auto& member : each->members)
                if (member.IsStored()) add(*member.type, static_cast<const std::byte*>(record) + member.offset);
    };
    switch (type.kind) {
    case TypeKind::Class:
    case TypeKind::Interface: {
        const auto* target = *static_cast<const RefTarget* const*>(at);
        // Uses the actual type of the object, not the declared one, so members of derived classes
        // are included.
        if (target) addMembers(target->AsObject().GetType(), &target->AsObject());
        break;
    }
    case TypeKind::Struct: addMembers(type, at); break;
    case TypeKind::Optional:
        if (const void* value = type.access(at)) add(*type.element, value);
        break;
    case TypeKind::List:
        if (const auto* list = *static_cast<const ListStorage* const*>(at))
            for (int32_t i = 0; i < list->Count(); ++i)
                add(*type.element, list->Items() + size_t{list->Traits().size} * static_cast<size_t>(i));
        break;
    case TypeKind::Set:
    case TypeKind::Dictionary:
        if (const auto* table = *static_cast<const DictionaryStorage* const*>(at))
            for (int32_t i = 0; i < table->Entries().Count(); ++i) {
                const auto* entry = table->Entry(i);
                // Entries with the hash 0 are skipped. For the others, the stored hash represents
                // the key.
                if (!DictionaryStorage::HashAt(entry)) continue;
                hash = hash * 397 ^ static_cast<int32_t>(DictionaryStorage::HashAt(entry));
                if (type.kind == TypeKind::Dictionary) add(*type.element, entry + type.elementAt);
            }
        break;
    case TypeKind::String: return static_cast<int32_t>(HashOf(*static_cast<const String*>(at)));
    case TypeKind::DateTime: return static_cast<int32_t>(HashOf(*static_cast<const DateTime*>(at)));
    default:
        // Hashes the raw bytes. The standard guarantees equal results of `std::hash` only within
        // one run of the program, so don't store these hashes.
        return static_cast<int32_t>(
            std::hash<std::string_view>()({static_cast<const char*>(at), type.Variable().size}));
    }
    return hash;
}

int32_t UpdatableUtils::CalcHash(const Ref<const Object>& record) {
    const RefTarget* target = record.Get();
    // The namespace is needed, because the plain name would find this member function instead.
    return vantrel::CalcHash(ObjectType, &target);
}

}
