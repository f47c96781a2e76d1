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

/// Marks that the player has seen the finished building.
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

/// Sends all buildings of the base with their positions to the server. Call this after the player has moved or deleted
/// buildings and the client's own state contains these changes.
class SaveSceneCmd : public UserEditCmd<SaveSceneCmd, SaveSceneInput, Void> {
public:
    SaveSceneCmd(const Ref<Scene>& scene, const List<int64_t>& deletedObjects, bool isWarCamp);
};

}
