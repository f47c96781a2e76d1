/*
 * Turns type information into plans, the tables of members, names and nested plans that the JSON
 * reader and writer follow. JsonPlan::Make() runs one PlanMaker at a time under a lock. The maker
 * walks through a type and the types it refers to, and stores the plans in the types only after
 * the whole walk has succeeded. If the walk throws, the types stay unchanged. Plans for reading
 * also get a hash table, in which Find() looks up members by name.
 */
#include "json/JsonPlan.h"

#include <bit>
#include <map>
#include <memory>
#include <mutex>

#include "base/List.h"
#include "json/JsonException.h"

namespace vantrel {

namespace {

size_t HashOf(std::string_view name) noexcept {
    // Names with the same head and length get the same hash, so Find() must still compare the
    // whole name.
    return (JsonPlan::HeadOf(name) * 0x9E3779B97F4A7C15u) >> 40 ^ name.size();
}

/// Creates the plan of a type and of all types that it contains. Plans refer to each other, so other threads can't use
/// them until all are finished. Then Publish() stores them in their types.
class PlanMaker {
public:
    PlanMaker(JsonPlan::Use use, bool byCodeName) : _use(use), _byCodeName(byCodeName) {}

    /// Returns the plan of a type, and creates it if necessary. `skipped` contains the JSON names of members that
    /// aren't written, such as "a,b", see `SKIPPING` in `base/Register.h`.
    const JsonPlan* Make(const TypeInfo& type, const std::string& skipped = {}) {
        if (skipped.empty()) {
            if (const auto* known = type.plans[JsonPlan::Slot(_use, _byCodeName)])
                return static_cast<const JsonPlan*>(known);
        }
        // Fill() adds more plans to the map while this reference is in use, which works because
        // std::map never moves its entries.
        auto& plan = _made[{&type, skipped}];
        if (plan) return plan.get();  // for a type that contains itself, this plan isn't finished yet
        plan = std::make_unique<JsonPlan>();
        Fill(*plan, type, skipped);
        return plan.get();
    }

    void Publish() {
        // All plans leave the map here, even those not stored in a type, because other plans still
        // point to them after the maker is gone.
        for (auto& [key, plan] : _made) {
            // `SKIPPING` leaves out members of a type, but only for the values in one certain member. These values have
            // a plan of their own. Don't store it in the type, because all other values of the type are written
            // completely.
            const auto* made = plan.release();
            if (key.second.empty())
                __atomic_store_n(&key.first->plans[JsonPlan::Slot(_use, _byCodeName)], made, __ATOMIC_RELEASE);
        }
    }

private:
    void Fill(JsonPlan& plan, const TypeInfo& type, const std::string& skipped) {
        plan.type = &type;
        plan.kind = type.kind;
        plan.isBytes = type.kind == TypeKind::List && type.element == &UInt8Type;
        if (_use == JsonPlan::Reading && (type.kind == TypeKind::Interface || type.isAbstract))
            throw JsonException("Unable to generate JSON parser for interface or abstract type " + type.Name());
        if (_use == JsonPlan::Reading && type.kind == TypeKind::Class && !type.create)
            throw JsonException("Failed to generate object creator for type " + type.Name());
        if (_use == JsonPlan::Reading && type.kind == TypeKind::Set) return;  // sets can't be read
        try {
            if (type.key) plan.key = Make(*type.key, skipped);
            if (type.element) plan.element = Make(*type.element, skipped);
            if (type.kind == TypeKind::Class) {
                // For a class B derived from A, this gives the fields of B, the fields of A, the
                // properties of B and then those of A. The writer keeps this order.
                AddMembers(plan, MemberKind::Field, skipped);
                AddMembers(plan, MemberKind::Property, skipped);
            }
        } catch (const Exception& e) {
            if (_use == JsonPlan::Reading) throw;
            // Each enclosing type wraps the exception again, so the message lists the types from
            // the outermost one to the one that failed.
            throw JsonException(String::Concat({"Unexpected error during JSON writer generation for type ",
                                                type.Name(), ":\r\n", e.ToString()}),
                                ExceptionRef::Current());
        }
        if (_use == JsonPlan::Reading) Index(plan);
    }

    void AddMembers(JsonPlan& plan, MemberKind kind, const std::string& skipped) {
        for (const auto* type = plan.type; type; type = type->base) {
            for (const auto& member : type->members) {
                if (member.kind != kind || member.json.empty()) continue;
                if (!(_use == JsonPlan::Reading ? member.writable : member.readable)) continue;
                if (member.json != member.name && !_byCodeName && IsAmong(member.json, skipped)) continue;
                AddMember(plan, member, skipped);
            }
        }
    }

    void AddMember(JsonPlan& plan, const MemberInfo& info, const std::string& skipped) {
        JsonMember member = {.name = _byCodeName ? info.name : info.json, .text = info.prefix, .info = &info,
                             .offset = info.offset, .kind = info.type->kind, .isStored = info.IsStored()};
        // The view in member.text needs a string that lives as long as the plan.
        if (_byCodeName)
            member.text = plan.texts.emplace_back(String::Concat({",\"", member.name, "\":"})).View();
        if (_use == JsonPlan::Reading) member.text.remove_prefix(1);
        member.head = JsonPlan::HeadOf(member.text);
        // Covers only the bytes of the head that belong to the text. A text of 4 bytes gives 2^32
        // - 1. From 8 bytes on, the shift would be by 64 bits or more, which is undefined, so all
        // bits are set.
        member.mask = member.text.size() < 8 ? (uint64_t{1} << 8 * member.text.size()) - 1 : ~uint64_t{0};
        // Members of base classes count too: a repeated name is an error and doesn't hide the
        // other member.
        for (const auto& other : plan.members) {
            if (other.name == member.name)
                throw JsonException(String::Concat(
                    {"Found ambigous JSON name '", member.name, "' in the type ", plan.type->Name(), " on ",
                     info.kind == MemberKind::Field ? "field" : "property",
                     _use == JsonPlan::Reading ? " setter generation" : " getter generation"}));
        }
        auto below = skipped;
        if (info.skipKeys && _use == JsonPlan::Writing)
            below += (below.empty() ? "" : ",") + std::string(info.skipKeys);
        member.plan = Make(*info.type, below);
        if (_use == JsonPlan::Writing && (member.kind == TypeKind::Interface || member.kind == TypeKind::Struct))
            throw JsonException("Unable to generate JSON writer for unsupported type " + info.type->Name());
        plan.members.push_back(member);
    }

    static bool IsAmong(std::string_view name, const std::string& names) {
        if (names.empty()) return false;
        for (const auto& one : String(names).Split(','))
            if (one.Trim() == name) return true;
        return false;
    }

    static void Index(JsonPlan& plan) {
        if (plan.members.empty()) return;
        // At most half of the places are filled, so a search always reaches an empty one and ends.
        // For 3 members, 6 is rounded up to 8 places. The size must be a power of two, because
        // size - 1 is the mask that wraps places around.
        plan.index.assign(std::bit_ceil(plan.members.size() * 2), 0);
        for (size_t i = 0; i < plan.members.size(); ++i) {
            auto place = HashOf(plan.members[i].name);
            while (plan.index[place &= plan.index.size() - 1]) ++place;
            // Numbers start at 1, because 0 marks an empty place.
            plan.index[place] = static_cast<uint16_t>(i + 1);
        }
    }

    JsonPlan::Use _use;
    bool _byCodeName;
    std::map<std::pair<const TypeInfo*, std::string>, std::unique_ptr<JsonPlan>> _made;
};

}

const JsonPlan& JsonPlan::Make(const TypeInfo& type, Use use, bool byCodeName) {
    static std::mutex& lock = *new std::mutex();
    const std::lock_guard guard(lock);
    PlanMaker maker(use, byCodeName);
    // If another thread made the plan while this one waited for the lock, this returns it from the
    // type and nothing is left to publish.
    const auto* plan = maker.Make(type);
    maker.Publish();
    return *plan;
}

const JsonMember* JsonPlan::Find(std::string_view name) const noexcept {
    if (index.empty()) return nullptr;
    for (auto place = HashOf(name);; ++place) {
        const auto found = index[place &= index.size() - 1];
        if (!found) return nullptr;
        if (members[found - 1u].name == name) return &members[found - 1u];
    }
}

}
