#include "model/player/UserRecords.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "model/player/UserPart.h"

namespace vantrel {

// This is created at program start, because only the linker knows the number of records.
const TypeInfo UserRecords::ThisType = Describe();

const TypeInfo& UserRecords::GetType() const { return ThisType; }

TypeInfo UserRecords::Describe() {
    static MemberInfo members[Most];
    int32_t count = 0;
    for (const auto* record : Registered<OwnUserRecord>()) {
        if (count == Most) throw InvalidOperationException("UserRecords::Most is too small");
        members[count] = record->Member;
        members[count].offset = static_cast<uint32_t>(offsetof(UserRecords, _records) + sizeof(Ref<Object>) * count);
        *record->Index = count++;
    }
    return registration::Class<UserRecords, Object>("UserRecords", nullptr, {members, static_cast<size_t>(count)});
}

}
