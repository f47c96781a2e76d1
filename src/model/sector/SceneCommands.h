#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Scene;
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

class SaveSceneInput : public Object {
    VANTREL_OBJECT(SaveSceneInput)
    Ref<vantrel::Scene> Scene;
    List<int64_t> DeletedObjectsIds;
    bool IsWarcamp = false;
};

/// Saves the positions of all buildings on the server after the player has moved or deleted some. This command doesn't
/// change the player's state in the client, so change that first.
class SaveSceneCmd : public UserEditCmd<SaveSceneCmd, SaveSceneInput, Void> {
public:
    SaveSceneCmd(const Ref<Scene>& scene, const List<int64_t>& deletedObjects, bool isWarCamp);
};

}
