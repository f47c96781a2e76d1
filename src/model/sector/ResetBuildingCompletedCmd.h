#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/player/UserRef.h"

namespace vantrel {

class SceneObject;

class ResetBuildingCompletedInput : public Object {
    VANTREL_OBJECT(ResetBuildingCompletedInput)
    int64_t BuildingId = 0;
};

/// Removes the message above a building that says that the building is finished. Call this after the player has clicked
/// the message.
class ResetBuildingCompletedCmd : public UserEditCmd<ResetBuildingCompletedCmd, ResetBuildingCompletedInput, Void> {
public:
    explicit ResetBuildingCompletedCmd(int64_t buildingId);
    explicit ResetBuildingCompletedCmd(const UserRef<SceneObject>& building);

protected:
    void Validate(const UserReadGuard& user, const Ref<ResetBuildingCompletedInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<ResetBuildingCompletedInput>& input) override;
};

}
