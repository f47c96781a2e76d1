/*
 * Declares a part of the player's state that Update() merges from a newer copy.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Resources;
class UserEditGuard;
enum class ResourceTypeId : int32_t;

/// The player's level, experience and resources.
class UserAccount : public Object {
    VANTREL_OBJECT(UserAccount)
    int32_t Level = 0;
    // The type needs its namespace here, because the member has the same name and hides it.
    Ref<vantrel::Resources> Resources;
    int64_t Experience = 0;
    std::optional<int32_t> LevelUpPoints;
    std::optional<ResourceTypeId> PriorityResourceTypeId;

    void Update(UserEditGuard& user, const Ref<UserAccount>& other);
};

}
