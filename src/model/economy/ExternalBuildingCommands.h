/*
 * Commands that build, upgrade, store, place, repair and empty the player's outposts. Each command
 * checks its conditions in Validate(), then changes the local state in PreEdit() before the server
 * has answered, and adds undo steps in case the server refuses. Where a command overrides Edit(),
 * it applies the server's answer or the effects that had to wait for it, and Finish() then reports
 * the result. Fields such as `_price` carry data from one step to the next, so the later steps
 * rely on the earlier ones.
 */
#pragma once

#include <cstdint>

#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/player/RewardRoom.h"

namespace vantrel {

class ExternalBuilding;
class ExternalBuildingPrice;
class MapPos;
class UserPrize;
enum class ExternalBuildingTypeId : int32_t;

class ConstructExternalBuildingInput : public Object {
    VANTREL_OBJECT(ConstructExternalBuildingInput)
    ExternalBuildingTypeId TypeId{};
    Ref<vantrel::MapPos> MapPos;
};

class DeployExternalBuildingInput : public Object {
    VANTREL_OBJECT(DeployExternalBuildingInput)
    int32_t BuildingId = 0;
    Ref<vantrel::MapPos> MapPos;
};

// Shared by the commands that need nothing but the id of an existing outpost.
class ExternalBuildingInput : public Object {
    VANTREL_OBJECT(ExternalBuildingInput)
    int32_t Id = 0;

    // The constructor below suppresses the implicit default constructor, so this one must be
    // declared.
    ExternalBuildingInput() = default;
    explicit ExternalBuildingInput(int32_t id) noexcept : Id(id) {}
};

// Either field can be null. Then the command keeps the times or the price that the client has
// worked out itself.
class ExternalBuildingOutput : public Object {
    VANTREL_OBJECT(ExternalBuildingOutput)
    Ref<ExternalBuilding> Building;
    Ref<ExternalBuildingPrice> Price;  // null for a repair, which is free
};

/// Builds a new outpost on the world map. The player can have one outpost of each type.
class ConstructExternalBuildingCmd
    : public UserEditCmd<ConstructExternalBuildingCmd, ConstructExternalBuildingInput, ExternalBuildingOutput> {
    using Input = ConstructExternalBuildingInput;
    using Output = ExternalBuildingOutput;

public:
    ConstructExternalBuildingCmd(ExternalBuildingTypeId typeId, const Ref<MapPos>& mapPos);

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
    void Edit(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;
    void Finish(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;

private:
    // Set by PreEdit() and not by Validate(), because the outpost is only created there.
    Ref<ExternalBuilding> _building;
    // Validate() sets the price of level 1. Edit() replaces it if the server has charged another
    // price.
    Ref<const ExternalBuildingPrice> _price;
};

// PreEdit() takes the payment and starts the work, but doesn't raise the level. For example, an
// outpost of level 3 pays the price of level 4 and stays at level 3 until the work is finished or
// the server sends another level.
class UpgradeExternalBuildingCmd
    : public UserEditCmd<UpgradeExternalBuildingCmd, ExternalBuildingInput, ExternalBuildingOutput> {
    using Input = ExternalBuildingInput;
    using Output = ExternalBuildingOutput;

public:
    explicit UpgradeExternalBuildingCmd(int32_t id) : UserEditCmd("UpgradeExternalBuilding", New<Input>(id)) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
    void Edit(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;
    void Finish(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;

private:
    Ref<ExternalBuilding> _building;
    Ref<const ExternalBuildingPrice> _price;
};

/// Moves an outpost from storage to the world map. A paused construction continues when the outpost is in place.
class DeployExternalBuildingCmd : public UserEditCmd<DeployExternalBuildingCmd, DeployExternalBuildingInput, Void> {
    using Input = DeployExternalBuildingInput;

public:
    DeployExternalBuildingCmd(int32_t id, const Ref<MapPos>& mapPos);

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
};

/// Puts an outpost into storage. The troops in the outpost return home.
class HideExternalBuildingCmd : public UserEditCmd<HideExternalBuildingCmd, ExternalBuildingInput, Void> {
    using Input = ExternalBuildingInput;

public:
    explicit HideExternalBuildingCmd(int32_t id) : UserEditCmd("HideExternalBuilding", New<Input>(id)) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
    // The troops move only here, so PreEdit() needs no undo step for them.
    void Edit(UserEditGuard& user, const Ref<Input>& input) override;

private:
    // Saved by Validate(), because PreEdit() clears the slot id of the outpost and Edit() still
    // needs it to find the troops.
    int32_t _slotId = 0;
};

/// Repairs a broken outpost. This takes time but costs nothing.
class ReviveExternalBuildingCmd
    : public UserEditCmd<ReviveExternalBuildingCmd, ExternalBuildingInput, ExternalBuildingOutput> {
    using Input = ExternalBuildingInput;
    using Output = ExternalBuildingOutput;

public:
    explicit ReviveExternalBuildingCmd(int32_t id) : UserEditCmd("ReviveExternalBuilding", New<Input>(id)) {}

protected:
    // Needs no check for a slot, because putting an outpost into storage also clears `IsBroken`.
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    // Leaves `IsBroken` set until the work is finished, so the production cycle stays paused and
    // keeps its remaining time.
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
    void Edit(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;

private:
    Ref<ExternalBuilding> _building;
};

/// Collects what an outpost has produced.
class CollectPrizesCmd : public UserEditCmd<CollectPrizesCmd, ExternalBuildingInput, Void> {
    using Input = ExternalBuildingInput;

public:
    explicit CollectPrizesCmd(int32_t id) : UserEditCmd("CollectPrizes", New<Input>(id)) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
    void Edit(UserEditGuard& user, const Ref<Input>& input) override;
    void Finish(UserEditGuard& user, const Ref<Input>& input) override;

private:
    // The undo step needs two amounts. If 100 screws were produced and only 60 fitted, it takes 60
    // from the player and gives the outpost its 100 back.
    void CollectScrews(UserEditGuard& user, const Ref<ExternalBuilding>& building);
    // Gives the outpost a new list instead of clearing the old one, so that the undo step can put
    // the old list back.
    void CollectPrizes(UserEditGuard& user, const Ref<ExternalBuilding>& building);

    // Holds everything that was produced, even what didn't fit, so Finish() passes the free
    // storage along with it.
    Ref<UserPrize> _prize;
    RewardRoom _freeStorageBefore;  // the free storage before the rewards were added
    int32_t _producedScrews = 0;
};

}
