/*
 * Makes deep copies of objects and values by walking their type descriptions at run time. One
 * Copy() creates an object and passes its stored members to the other Copy(), which chooses by
 * kind and comes back to the first for references. Collections and structs are copied with their
 * references still shared, and then each part is copied onto itself to separate it from the
 * original. An object that is referenced twice is copied twice, unless the rules name a
 * replacement.
 */
#include "base/Clone.h"

#include "base/DictionaryStorage.h"
#include "base/Exception.h"
#include "base/String.h"

namespace vantrel {

namespace {

// Counts nesting, not the total: in a chain where each object holds the next, 1000 objects can be
// copied, and the 1001st throws.
constexpr int MaxDepth = 1000;  // stops at records that contain themselves

/// Returns true if a simple copy of a variable is enough. Returns false if the variable may refer to objects or
/// collections, because a simple copy would share them with the original.
bool IsShallow(const TypeInfo& type) {
    if (type.kind == TypeKind::Struct) return !type.traits->copy;
    return type.kind < TypeKind::Class || type.kind == TypeKind::Optional;
}

class Cloner {
public:
    explicit Cloner(const CloneRules* rules = nullptr) : _rules(rules) {}

    // The caller owns a reference to the result, also when it is a replacement from the rules.
    Object* Copy(const Object* from) {
        if (!from) return nullptr;
        if (const auto* instead = Instead(from)) return Ref(const_cast<Object*>(instead)).Detach();
        if (++_depth > MaxDepth) throw InvalidOperationException("Can't copy objects that hold one another");
        const auto& type = from->GetType();
        if (!type.create) throw NotSupportedException("Can't copy a " + type.Name());
        // Owned from the start, so that an exception from a member frees the unfinished copy.
        auto object = Ref<Object>::Adopt(type.create());
        const auto* source = reinterpret_cast<const std::byte*>(from);
        auto* target = reinterpret_cast<std::byte*>(object.Get());
        for (const auto* each = &type; each; each = each->base)
            for (const auto& member : each->members)
                if (member.IsStored()) Copy(*member.type, source + member.offset, target + member.offset);
        --_depth;
        return object.Detach();
    }

    // `to` must already hold a valid value, because its old content is released or destroyed. It
    // may be the same variable as `from`.
    void Copy(const TypeInfo& type, const void* from, void* to) {
        if (type.IsReference()) {
            const auto* target = *static_cast<const RefTarget* const*>(from);
            auto* copy = Copy(target ? &target->AsObject() : nullptr);
            auto* seen = type.kind == TypeKind::Class || !copy ? copy : static_cast<RefTarget*>(type.fromObject(copy));
            // The old object is released last, since with `from == to` it is the one that was just
            // copied.
            if (auto* old = std::exchange(*static_cast<RefTarget**>(to), seen)) old->AsObject().Release();
            return;
        }
        // CopyList() and CopyEntries() first make a new collection with the same elements. Then they replace each
        // element by a copy.
        if (type.kind == TypeKind::List) return CopyList(type, from, to);
        if (type.kind == TypeKind::Set || type.kind == TypeKind::Dictionary) return CopyEntries(type, from, to);
        // Such a variable keeps pointing to the same object, or to its replacement. The object
        // itself isn't copied.
        if (type.refer) {
            auto* target = static_cast<Object*>(type.access(from));
            const auto* instead = Instead(target);
            type.refer(to, instead ? const_cast<Object*>(instead) : target);
            return;
        }
        // In place, destroying `to` would destroy the source as well.
        if (from != to) {
            const auto& traits = type.Variable();
            if (traits.destroy) traits.destroy(to, 1);
            if (traits.copy)
                traits.copy(to, from, 1);
            else
                std::memcpy(to, from, traits.size);
        }
        if (type.kind != TypeKind::Struct || IsShallow(type)) return;
        for (const auto& member : type.members) {
            auto* at = static_cast<std::byte*>(to) + member.offset;
            if (member.IsStored()) Copy(*member.type, at, at);
        }
    }

private:
    const Object* Instead(const Object* from) const { return from && _rules ? _rules->Instead(*from) : nullptr; }

    void CopyList(const TypeInfo& type, const void* from, void* to) {
        const auto* list = *static_cast<ListStorage* const*>(from);
        auto* copy = list ? list->Clone() : nullptr;
        if (auto* old = std::exchange(*static_cast<ListStorage**>(to), copy)) old->Release();
        if (copy && !IsShallow(*type.element)) {
            for (int32_t i = 0; i < copy->Count(); ++i) {
                // Items are found by their size in bytes: with a size of 16, item 3 starts at byte
                // 48.
                auto* item = copy->Items() + size_t{copy->Traits().size} * static_cast<size_t>(i);
                Copy(*type.element, item, item);
            }
        }
        if (type.filled) type.filled(to);
    }

    void CopyEntries(const TypeInfo& type, const void* from, void* to) {
        const auto* table = *static_cast<DictionaryStorage* const*>(from);
        auto* copy = table ? table->Clone() : nullptr;
        if (auto* old = std::exchange(*static_cast<DictionaryStorage**>(to), copy)) old->Release();
        // The elements of a set are its keys, so they stay shared with the original.
        if (!copy || type.kind == TypeKind::Set || IsShallow(*type.element)) return;  // keys are never copied
        for (int32_t i = 0; i < copy->Entries().Count(); ++i) {
            auto* entry = copy->Entry(i);
            if (DictionaryStorage::HashAt(entry))
                Copy(*type.element, entry + type.elementAt, entry + type.elementAt);
        }
    }

    const CloneRules* _rules;
    // The number of objects whose copying has begun but not ended.
    int _depth = 0;
};

}

Ref<Object> CloneObject(const Object* object) { return Ref<Object>::Adopt(Cloner().Copy(object)); }

void CloneValue(const TypeInfo& type, const void* from, void* to, const CloneRules* rules) {
    Cloner(rules).Copy(type, from, to);
}

}
