#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/player/UndoStep.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Resources;
class SceneObject;
class UserEditGuard;

class CancelBuyInput : public Object {
    VANTREL_OBJECT(CancelBuyInput)
    int32_t TypeId = 0;
    int64_t ObjectId = 0;
};

class CancelBuyOutput : public Object {
    VANTREL_OBJECT(CancelBuyOutput)
    Ref<Resources> Compensation;
    int32_t ConstructionBlocks = 0;
};

/// Cancels a construction or research in its first minute. The player gets back 80 percent of the resources that the
/// level normally costs. Construction blocks and black market items are given back completely.
class CancelBuyCmd : public UserEditCmd<CancelBuyCmd, CancelBuyInput, CancelBuyOutput> {
public:
    explicit CancelBuyCmd(const UserRef<SceneObject>& sceneObjectRef);

protected:
    String Subject() const override;
    void Validate(const UserReadGuard& user, const Ref<CancelBuyInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<CancelBuyInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<CancelBuyInput>& input, const Ref<CancelBuyOutput>& output) override;

private:
    void RemoveObject(UserEditGuard& user);
    void Compensate(UserEditGuard& user);

    const Ref<SceneObject> _object;
    Ref<Resources> _compensation;
    int32_t _constructionBlockCompensation = 0;
};

class RepairBuildingInput : public Object {
    VANTREL_OBJECT(RepairBuildingInput)
    int64_t BuildingId = 0;
};

class RepairBuildingOutput : public Object {
    VANTREL_OBJECT(RepairBuildingOutput)
    DateTime ConstructionStartTime;
    DateTime ConstructionFinishTime;
};

/// Starts the repair of a broken building.
class RepairBuildingCmd : public UserEditCmd<RepairBuildingCmd, RepairBuildingInput, RepairBuildingOutput> {
public:
    /// Throws if the object isn't a building.
    explicit RepairBuildingCmd(const UserRef<SceneObject>& buildingRef);

protected:
    void Validate(const UserReadGuard& user, const Ref<RepairBuildingInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<RepairBuildingInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<RepairBuildingInput>& input,
              const Ref<RepairBuildingOutput>& output) override;

private:
    const Ref<SceneObject> _building;
};

/// Throws if the building is null or doesn't need a repair.
void RequireBroken(const Ref<SceneObject>& building);

/// Starts the repair of the buildings, and returns the step that undoes this. If the configuration contains no repair
/// time for a building, only the server knows when the repair ends. Then the building stays unchanged until the server
/// has answered.
UndoStep StartRepair(UserEditGuard& user, const List<Ref<SceneObject>>& buildings);

/// Sets the start and end of a repair to the times that the server has sent.
void SetRepairTimes(const SceneObject& building, DateTime start, DateTime finish);

}
