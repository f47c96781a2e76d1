#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/Payment.h"
#include "model/map/UserNote.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorExtension.h"
#include "services/game/GameCmd.h"

/// \file
/// Requests about buildings and boosts that no screen sends.

namespace vantrel {

/// Buys a boost that increases the production of a resource for a while. The server determines the price.
class BuyResourceMiningBoostCmd : public BuyBoostCmd {
public:
    /// Creates the command for a boost that raises the production by `percentage`. Throws if `boostTypeId` is another
    /// kind of boost, for example one that finishes work.
    BuyResourceMiningBoostCmd(BoostTypeId boostTypeId, int32_t percentage, bool autoRenewal, BoostItems items = {});

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    bool HasInstantPrice() const override { return false; }
    void Boost(UserEditGuard& user) override;

private:
    const BoostTypeId _boostTypeId;
    const int32_t _percentage;
    const bool _autoRenewal;
};

class SetResourceMiningBoostsAutoRenewalInput : public Object {
    VANTREL_OBJECT(SetResourceMiningBoostsAutoRenewalInput)
    bool BoostAutoRenewal = false;
    BoostTypeId TypeId{};
};

/// Sets whether a production boost is renewed automatically.
class SetResourceMiningBoostsAutoRenewalCmd
    : public UserEditCmd<SetResourceMiningBoostsAutoRenewalCmd, SetResourceMiningBoostsAutoRenewalInput, Void> {
    using Input = SetResourceMiningBoostsAutoRenewalInput;

public:
    SetResourceMiningBoostsAutoRenewalCmd(bool isBoostAutoRenewalActive, BoostTypeId boostTypeId);

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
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

class UpgradeDefensiveObjectInput : public Object {
    VANTREL_OBJECT(UpgradeDefensiveObjectInput)
    List<int32_t> DefensiveObjectsIds;
    int32_t BuyTypeId = 0;
};

/// Replaces defensive buildings of one type by the next better type.
class UpgradeDefensiveObjectCmd : public UserEditCmd<UpgradeDefensiveObjectCmd, UpgradeDefensiveObjectInput, Void> {
    using Input = UpgradeDefensiveObjectInput;

public:
    /// For some walls, the next better type exists in two colours. `buyTypeId` then selects the colour.
    UpgradeDefensiveObjectCmd(const List<int64_t>& defensiveObjectsIds, int32_t buyTypeId);

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
    void Edit(UserEditGuard& user, const Ref<Input>& input) override;
    void Finish(UserEditGuard& user, const Ref<Input>& input) override;

private:
    void Upgrade(UserEditGuard& user, const Ref<SceneObject>& building);

    Payment _payment;
    List<Ref<SceneObject>> _buildings = List<Ref<SceneObject>>::New();
    Ref<const SceneObjectType> _newType;
};

/// Enlarges the base. The player pays with resources, or needs a number of friends.
class BuySectorExtensionCmd : public UserEditCmd<BuySectorExtensionCmd, SectorExtension, Resources> {
public:
    explicit BuySectorExtensionCmd(const Ref<const SectorExtension>& extension);

protected:
    void Validate(const UserReadGuard& user, const Ref<SectorExtension>& extension) override;
    void PreEdit(UserEditGuard& user, const Ref<SectorExtension>& extension) override;
    void Edit(UserEditGuard& user, const Ref<SectorExtension>& extension, const Ref<Resources>& charged) override;
    void Finish(UserEditGuard& user, const Ref<SectorExtension>& extension, const Ref<Resources>& charged) override;

private:
    Payment _payment;
};

/// Buys a pack of slots for buildings. Each pack costs more than the previous one.
class BuySlotExtensionCmd : public UserEditCmd<BuySlotExtensionCmd, SectorSlotExtension, Resources> {
public:
    explicit BuySlotExtensionCmd(const Ref<const SectorSlotExtension>& slotExtension);

protected:
    void Validate(const UserReadGuard& user, const Ref<SectorSlotExtension>& pack) override;
    void PreEdit(UserEditGuard& user, const Ref<SectorSlotExtension>& pack) override;
    void Edit(UserEditGuard& user, const Ref<SectorSlotExtension>& pack, const Ref<Resources>& charged) override;
    void Finish(UserEditGuard& user, const Ref<SectorSlotExtension>& pack, const Ref<Resources>& charged) override;

private:
    Payment _payment;
};

}
