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

/// One member of a record, ready to be read or written.
struct JsonMember {
    std::string_view name;
    std::string_view text;  // `"name":` to read, `,"name":` to write
    uint64_t head;          // its first bytes, see `JsonPlan::HeadOf`
    uint64_t mask;          // for the bytes of `head` that count
    const JsonPlan* plan;   // of the declared type
    const MemberInfo* info;
    uint32_t offset;
    TypeKind kind;
    bool isStored;

    /// Whether the member's text stands here, with at least eight bytes to look at.
    bool StandsAt(const char* at, const char* end) const noexcept {
        uint64_t found;
        std::memcpy(&found, at, 8);
        if ((found & mask) != head) return false;
        return text.size() <= 8 || std::string_view(at, static_cast<size_t>(end - at)).starts_with(text);
    }
};

/// How values of one type are read or written: all that can be known before the first value is seen. Made on first
/// use, together with the plans of all types that it leads to, and only read afterwards.
struct JsonPlan {
    enum Use : uint8_t { Reading, Writing };

    const TypeInfo* type;
    TypeKind kind;
    bool isBytes;  // a list of bytes is a text in Base64
    const JsonPlan* key = nullptr;
    const JsonPlan* element = nullptr;
    std::vector<JsonMember> members;  // in the order on the wire
    std::vector<uint16_t> index;      // places in `members` by the hash of their names, one more; 0: free
    std::vector<String> texts;        // that members point into

    mutable std::atomic<size_t> lastSize = 0;  // of the text of the last value, a good guess for the next one

    /// Throws when the type, or one that it leads to, can't be read or written. `byCodeName`: members go by their names
    /// in code.
    static const JsonPlan& Of(const TypeInfo& type, Use use, bool byCodeName) {
        const void* known = __atomic_load_n(&type.plans[Slot(use, byCodeName)], __ATOMIC_ACQUIRE);
        return known ? *static_cast<const JsonPlan*>(known) : Make(type, use, byCodeName);
    }
    static int Slot(Use use, bool byCodeName) noexcept { return use * 2 + byCodeName; }

    /// The member of that name; null when there is none.
    const JsonMember* Find(std::string_view name) const noexcept;

    /// Up to eight bytes of a text, which most names fit in together with their quotes.
    static uint64_t HeadOf(std::string_view text) noexcept {
        uint64_t head = 0;
        std::memcpy(&head, text.data(), text.size() < 8 ? text.size() : 8);
        return head;
    }

private:
    static const JsonPlan& Make(const TypeInfo& type, Use use, bool byCodeName);
};

}
