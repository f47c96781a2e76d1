#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/player/UserRef.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class Resources;
class SceneObject;
class UserNote;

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

class RepairBuildingsInput : public Object {
    VANTREL_OBJECT(RepairBuildingsInput)
    List<int64_t> BuildingIds;
};

class RepairedBuilding : public Object {
    VANTREL_OBJECT(RepairedBuilding)
    int64_t BuildingId = 0;
    DateTime ConstructionStartTime;
    DateTime ConstructionFinishTime;
};

class RepairBuildingsOutput : public Object {
    VANTREL_OBJECT(RepairBuildingsOutput)
    List<Ref<RepairedBuilding>> Buildings;
};

/// Starts the repair of several broken buildings.
class RepairBuildingsCmd : public UserEditCmd<RepairBuildingsCmd, RepairBuildingsInput, RepairBuildingsOutput> {
public:
    explicit RepairBuildingsCmd(const List<int64_t>& buildingIds);

protected:
    void Validate(const UserReadGuard& user, const Ref<RepairBuildingsInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<RepairBuildingsInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<RepairBuildingsInput>& input,
              const Ref<RepairBuildingsOutput>& output) override;
};

class RepairBuildingForFriendInput : public Object {
    VANTREL_OBJECT(RepairBuildingForFriendInput)
    int64_t UserId = 0;
    int64_t BuildingId = 0;
};

/// Repairs a building in another player's base while the player is visiting this base.
class RepairBuildingForFriendCmd : public GameCmd<RepairBuildingForFriendCmd, RepairBuildingForFriendInput, Void> {
public:
    RepairBuildingForFriendCmd(const UserNote& userNote, int64_t buildingId);

protected:
    void OnOk() override;

private:
    const int64_t _userId;
    const int64_t _buildingId;
};

}
