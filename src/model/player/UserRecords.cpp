#include "model/player/UserRecords.h"

#include <map>
#include <string_view>

#include "base/Exception.h"
#include "base/Register.h"
#include "model/player/UserPart.h"

namespace vantrel {

// `ThisType` lists the members for the JSON reader. It can't be a constant, because each feature registers its member
// in its own source file. So Describe() builds the list when the program starts.
const TypeInfo UserRecords::ThisType = Describe();

const TypeInfo& UserRecords::GetType() const { return ThisType; }

void* UserRecords::Record(int32_t index) {
    if (index < 0)
        throw InvalidOperationException(
            "This record isn't registered. The source file of its wrapper needs a VANTREL_USER_PART with the record.");
    return &_records[index];
}

/// Throws if the data of two features has the same name in JSON.
static void CheckJsonNames(std::span<const MemberInfo> records) {
    std::map<std::string_view, const char*> owners;
    for (const auto& members : {UserGameData::ThisType.members, records})
        for (const auto& member : members)
            if (const auto [known, isNew] = owners.emplace(member.json, member.name); !isNew)
                throw InvalidOperationException(String("Two records of the player's state have the JSON name \"") +
                                                member.json + "\": " + known->second + " and " + member.name);
}

/// Lists the members of `UserRecords` for the JSON reader. Each member is the data of one feature of the game. The
/// features register these members, and this function assigns each of them an element of `_records`.
TypeInfo UserRecords::Describe() {
    static MemberInfo members[MaxRecords];
    int32_t count = 0;
    for (const auto* record : Registered<OwnUserRecord>()) {
        if (count == MaxRecords) throw InvalidOperationException("UserRecords::MaxRecords is too small");
        members[count] = record->Member;
        // The JSON reader finds a member by its distance from the start of the object, in bytes.
        members[count].offset = static_cast<uint32_t>(offsetof(UserRecords, _records) + sizeof(Ref<Object>) * count);
        *record->Index = count++;
    }
    CheckJsonNames({members, static_cast<size_t>(count)});
    return registration::Class<UserRecords, Object>("UserRecords", {members, static_cast<size_t>(count)});
}

}
