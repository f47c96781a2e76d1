/*
 * Keeps the player's test groups, which sign-in data replaces as a whole, under one mutex.
 */
#include "model/settings/AbTestManager.h"

#include "core/ModelManager.h"
#include "model/settings/SignInResultDto.h"

namespace vantrel {

VANTREL_MANAGER(AbTest, AbTestManager)

void AbTestManager::Update(const SignInResultDto& result) {
    const std::lock_guard lock(_mutex);
    _userTestingGroups = result.AbTestGroupIds.Clone();
}

bool AbTestManager::IsUserInGroup(int32_t groupId) const {
    const std::lock_guard lock(_mutex);
    // While the list is null, the player is in no group.
    return _userTestingGroups && _userTestingGroups.Contains(groupId);
}

}
