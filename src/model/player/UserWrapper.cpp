#include "model/player/UserWrapper.h"

#include <vector>

#include "base/Exception.h"
#include "base/text/Format.h"
#include "model/player/User.h"
#include "model/player/UserPart.h"

extern "C" {
// Start and end of the sections in which VANTREL_USER_PART and VANTREL_USER_RECORD put their pointers. The linker
// defines these symbols.
extern const vantrel::UserPart* const __start_vantrel_user_parts[] __attribute__((weak));
extern const vantrel::UserPart* const __stop_vantrel_user_parts[] __attribute__((weak));
extern const vantrel::UserRecord* const __start_vantrel_user_records[] __attribute__((weak));
extern const vantrel::UserRecord* const __stop_vantrel_user_records[] __attribute__((weak));
}

namespace vantrel {

/// Collects the features, beginning with those in `VANTREL_USER_WRAPPERS`. Also sets `UserPartIndex` for each of them.
static std::vector<const UserPart*> Gather() {
    std::vector<const UserPart*> parts;
#define X(Name, Wrapper, Queries) UserPartIndex<Wrapper> = static_cast<int32_t>(parts.size()), parts.push_back(nullptr);
    VANTREL_USER_WRAPPERS(X)
#undef X
    for (auto* entry = __start_vantrel_user_parts; entry != __stop_vantrel_user_parts; ++entry) {
        const auto* part = *entry;
        if (*part->Index < 0) {
            *part->Index = static_cast<int32_t>(parts.size());
            parts.push_back(part);
        } else {
            parts[static_cast<size_t>(*part->Index)] = part;
        }
    }
    return parts;
}

UserWrapper::UserWrapper(Ref<vantrel::User> user, List<int64_t> friendIds)
    : User(std::move(user)), FriendIds(std::move(friendIds)) {}

UserWrapper::~UserWrapper() = default;

void UserWrapper::SetUp() {
    static const auto& parts = *new std::vector(Gather());
    for (const auto* part : parts) {
        if (!part) throw InvalidOperationException(Format("Feature {0} lacks its VANTREL_USER_PART", _parts.Count()));
        _parts.Add(part->Make(*this));
    }
}

void* UserWrapper::Part(int32_t index) const { return _parts[index].Get(); }

const UserRecord* UserRecord::Find(const MemberInfo& member) noexcept {
    for (auto* entry = __start_vantrel_user_records; entry != __stop_vantrel_user_records; ++entry)
        if ((*entry)->Offset == member.offset) return *entry;
    return nullptr;
}

}
