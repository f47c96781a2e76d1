#include "model/player/UserRecords.h"

#include <span>

#include "base/Exception.h"
#include "base/Register.h"
#include "model/player/UserPart.h"

extern "C" {
// Start and end of the section in which VANTREL_USER_PART puts its pointers. The linker defines both symbols.
extern const vantrel::OwnUserRecord* const __start_vantrel_own_user_records[] __attribute__((weak));
extern const vantrel::OwnUserRecord* const __stop_vantrel_own_user_records[] __attribute__((weak));
}

namespace vantrel {

std::span<const OwnUserRecord* const> OwnUserRecord::All() noexcept {
    return {__start_vantrel_own_user_records, __stop_vantrel_own_user_records};
}

// This is created at program start, because only the linker knows the number of records.
const TypeInfo UserRecords::ThisType = Describe();

const TypeInfo& UserRecords::GetType() const { return ThisType; }

TypeInfo UserRecords::Describe() {
    static MemberInfo members[Most];
    int32_t count = 0;
    for (const auto* record : OwnUserRecord::All()) {
        if (count == Most) throw InvalidOperationException("UserRecords::Most is too small");
        members[count] = record->Member;
        members[count].offset = static_cast<uint32_t>(offsetof(UserRecords, _records) + sizeof(Ref<Object>) * count);
        *record->Index = count++;
    }
    return registration::Class<UserRecords, Object>("UserRecords", nullptr, {members, static_cast<size_t>(count)});
}

}
