#pragma once

#include <atomic>
#include <cstdint>
#include <cstring>
#include <string_view>
#include <vector>

#include "base/String.h"
#include "base/TypeInfo.h"

namespace vantrel {

struct JsonPlan;

/// A member of a record, prepared for reading or writing.
struct JsonMember {
    std::string_view name;
    std::string_view text;  // `"name":` for reading, `,"name":` for writing
    uint64_t head;          // the first bytes of `text`, see JsonPlan::HeadOf()
    uint64_t mask;          // marks the bytes of `head` that are used
    const JsonPlan* plan;   // the plan of the member's type
    const MemberInfo* info;
    uint32_t offset;
    TypeKind kind;
    bool isStored;

    /// Returns true if the name of this member stands in the JSON at `at`. For speed, compares the first eight bytes at
    /// once, so at least eight bytes must be readable there.
    bool StandsAt(const char* at, const char* end) const noexcept {
        uint64_t found;
        std::memcpy(&found, at, 8);
        if ((found & mask) != head) return false;
        return text.size() <= 8 || std::string_view(at, static_cast<size_t>(end - at)).starts_with(text);
    }
};

/// Describes how values of one type are read or written. It contains everything that can be prepared in advance. A plan
/// is created when it is first needed, together with the plans of all types that it contains. After that it doesn't
/// change.
struct JsonPlan {
    enum Use : uint8_t { Reading, Writing };

    const TypeInfo* type;
    TypeKind kind;
    bool isBytes;  // true for a list of bytes, which is written as Base64
    const JsonPlan* key = nullptr;
    const JsonPlan* element = nullptr;
    std::vector<JsonMember> members;  // in the order in which they are written
    std::vector<uint16_t> index;      // hash table of names: the index in `members` plus 1, or 0 if free
    std::vector<String> texts;        // the texts that `members` refer to

    mutable std::atomic<size_t> lastSize = 0;  // the length of the last JSON text, as an estimate for the next one

    /// Returns the plan of a type, and creates it if necessary. With `byCodeName`, members are named as in the code.
    /// Throws if the type, or one that it contains, can't be stored as JSON.
    static const JsonPlan& Of(const TypeInfo& type, Use use, bool byCodeName) {
        const void* known = __atomic_load_n(&type.plans[Slot(use, byCodeName)], __ATOMIC_ACQUIRE);
        return known ? *static_cast<const JsonPlan*>(known) : Make(type, use, byCodeName);
    }
    static int Slot(Use use, bool byCodeName) noexcept { return use * 2 + byCodeName; }

    /// Returns the member with this name, or null.
    const JsonMember* Find(std::string_view name) const noexcept;

    /// Returns up to eight bytes of a text as a number, to compare names quickly.
    static uint64_t HeadOf(std::string_view text) noexcept {
        uint64_t head = 0;
        std::memcpy(&head, text.data(), text.size() < 8 ? text.size() : 8);
        return head;
    }

private:
    static const JsonPlan& Make(const TypeInfo& type, Use use, bool byCodeName);
};

}
