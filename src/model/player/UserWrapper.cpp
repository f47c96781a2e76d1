#include "model/player/UserWrapper.h"

#include <vector>

#include "base/Exception.h"
#include "base/text/Format.h"
#include "model/player/User.h"
#include "model/player/UserPart.h"

namespace vantrel {

/// Returns all features that were registered with VANTREL_USER_PART, and sets `UserPartIndex` for each of them. The
/// features in `VANTREL_USER_WRAPPERS` come first. If one of these wasn't registered, its element is null.
static std::vector<const UserPart*> CollectParts() {
    std::vector<const UserPart*> parts;
    // Reserves the first places for the features in `VANTREL_USER_WRAPPERS`, because others can depend on them.
#define X(Name, Wrapper) UserPartIndex<Wrapper> = static_cast<int32_t>(parts.size()), parts.push_back(nullptr);
    VANTREL_USER_WRAPPERS(X)
#undef X
    for (const auto* part : Registered<UserPart>()) {
        if (*part->Index < 0) {  // not in `VANTREL_USER_WRAPPERS`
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

/// The names of the wrappers in `VANTREL_USER_WRAPPERS`, for an error message.
static constexpr const char* FirstWrappers[] = {
#define X(Name, Wrapper) #Wrapper,
    VANTREL_USER_WRAPPERS(X)
#undef X
};

/// Creates the wrappers of all features. Throws if one of them wasn't registered.
void UserWrapper::SetUp() {
    static const auto& parts = *new std::vector(CollectParts());
    for (const auto* part : parts) {
        if (!part)
            throw InvalidOperationException(
                Format("The source file of {0} needs a VANTREL_USER_PART", FirstWrappers[_parts.Count()]));
        _parts.Add(part->Make(*this));
    }
}

void* UserWrapper::Part(int32_t index) const {
    if (index < 0)
        throw InvalidOperationException(
            "The wrapper of this feature isn't registered. Its source file needs a VANTREL_USER_PART.");
    return _parts[index].Get();
}

const UserRecord* UserRecord::Find(const MemberInfo& member) noexcept {
    for (const auto* record : Registered<UserRecord>())
        if (record->Offset == member.offset) return record;
    return nullptr;
}

}
