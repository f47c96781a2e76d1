#pragma once

#include <cstdint>
#include <optional>

#include "model/economy/Payment.h"
#include "model/player/Resources.h"
#include "net/game/GameCmd.h"
#include "net/user/UserEditCmd.h"

namespace vantrel {

class AntigenMutation;
class AntigenTransfer;
class Location;
class Troops;
class TroopsPayload;
enum class BlackMarketItemId : int32_t;
enum class TowerFortificationTypeId : int32_t;

// What players do for the towers that their alliance holds. A tower itself changes once the server has answered.

class ContributeResourcesInput : public Object {
    VANTREL_OBJECT(ContributeResourcesInput)
    int64_t TowerId = 0;
    Ref<vantrel::Resources> Resources;
    bool StartUpgrade = false;
};
/// Gives resources toward the tower's next level: as much titanite as uranium and money. Or gold alone, which finishes
/// the level at once. Answers with what the server took; the rest comes back.
class ContributeResourcesCmd : public UserEditCmd<ContributeResourcesCmd, ContributeResourcesInput, Resources> {
public:
    ContributeResourcesCmd(int64_t towerId, const Resources& resources, bool startUpgrade);

protected:
    using Input = Ref<ContributeResourcesInput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Ref<Resources>& taken) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Input& input, const Ref<Resources>& taken) override;
};

class ContributeFortificationResourcesInput : public Object {
    VANTREL_OBJECT(ContributeFortificationResourcesInput)
    int64_t TowerId = 0;
    Ref<vantrel::Resources> Resources;
    TowerFortificationTypeId FortificationTypeId{};
    bool StartUpgrade = false;
};
/// The same for one of the tower's fortifications. The player pays once the server has taken something.
class ContributeFortificationResourcesCmd
    : public UserEditCmd<ContributeFortificationResourcesCmd, ContributeFortificationResourcesInput, Resources> {
public:
    ContributeFortificationResourcesCmd(int64_t towerId, const Resources& resources,
                                        TowerFortificationTypeId fortificationTypeId, bool startUpgrade);

protected:
    using Input = Ref<ContributeFortificationResourcesInput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Ref<Resources>& taken) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Input& input, const Ref<Resources>& taken) override;
};

class BoostTowerUpgradeInput : public Object {
    VANTREL_OBJECT(BoostTowerUpgradeInput)
    int64_t TowerId = 0;
    std::optional<TowerFortificationTypeId> FortificationTypeId;  // absent: the tower's own upgrade
    BlackMarketItemId BoostId{};
};
/// Shortens an upgrade that runs with an item.
class BoostTowerUpgradeCmd : public UserEditCmd<BoostTowerUpgradeCmd, BoostTowerUpgradeInput, Void> {
public:
    BoostTowerUpgradeCmd(int64_t towerId, BlackMarketItemId itemId) : BoostTowerUpgradeCmd(towerId, {}, itemId) {}
    BoostTowerUpgradeCmd(int64_t towerId, std::optional<TowerFortificationTypeId> fortificationTypeId,
                         BlackMarketItemId itemId);

protected:
    using Input = Ref<BoostTowerUpgradeInput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Input& input) override { Edit(user, input); }
};

class BuyTowerSlotDto : public Object {
    VANTREL_OBJECT(BuyTowerSlotDto)
    int64_t TowerId = 0;
    int32_t SlotId = 0;
};
class BuyTowerSlotResultDto : public Object {
    VANTREL_OBJECT(BuyTowerSlotResultDto)
    Ref<Resources> Price;
};
/// Opens one more place for troops.
class BuyTowerUnitSlotCmd : public UserEditCmd<BuyTowerUnitSlotCmd, BuyTowerSlotDto, BuyTowerSlotResultDto> {
public:
    BuyTowerUnitSlotCmd(const Location& location, int32_t slotId);

protected:
    using Input = Ref<BuyTowerSlotDto>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Ref<BuyTowerSlotResultDto>& output) override;
    void EditOnFullUserRefresh(UserEditGuard&, const Input&, const Ref<BuyTowerSlotResultDto>&) override {
        _payment.Report();
    }

private:
    Payment _payment;
};

class MutateTroopsInput : public Object {
    VANTREL_OBJECT(MutateTroopsInput)
    int64_t TowerId = 0;
    Ref<vantrel::Troops> Troops;
};
class MutateTroopsOutput : public Object {
    VANTREL_OBJECT(MutateTroopsOutput)
    double AntigenUsed = 0;
    Ref<Troops> ChangedTroops;  // all that stand there now
    Ref<AntigenMutation> Mutation;
};
/// Turns the player's troops at a tower into mutants, for antigen of the tower.
class MutateTroopsCmd : public GameCmd<MutateTroopsCmd, MutateTroopsInput, MutateTroopsOutput> {
public:
    MutateTroopsCmd(int64_t towerId, const Ref<Troops>& troops);

protected:
    void OnOk(const Ref<MutateTroopsOutput>& output) override;
};

class SendAntigenInput : public Object {
    VANTREL_OBJECT(SendAntigenInput)
    int64_t SourceTowerId = 0;
    int64_t DestinationTowerId = 0;
    double Antigen = 0;
};
class SendAntigenOutput : public Object {
    VANTREL_OBJECT(SendAntigenOutput)
    Ref<AntigenTransfer> Transfer;
};
/// Part of it gets lost, see `LocationWrapperReadOnly::GetAntigenTransferPenalty`.
class SendAntigenCmd : public GameCmd<SendAntigenCmd, SendAntigenInput, SendAntigenOutput> {
public:
    SendAntigenCmd(const Location& sourceLocation, int64_t destinationId, double antigen);

protected:
    void OnOk(const Ref<SendAntigenOutput>& output) override;
};

class TowerIdInput : public Object {
    VANTREL_OBJECT(TowerIdInput)
    int64_t TowerId = 0;
};
/// Calls back the player's units that are on their way to attack a tower. They come with the next refresh, as below.
class ReturnTowerAttackingUnitsCmd : public GameCmd<ReturnTowerAttackingUnitsCmd, TowerIdInput, Void> {
public:
    explicit ReturnTowerAttackingUnitsCmd(int64_t towerId);
};

class ReturnUnitFromTowerSlotInput : public Object {
    VANTREL_OBJECT(ReturnUnitFromTowerSlotInput)
    int64_t TowerId = 0;
    int32_t SlotId = 0;
    Ref<vantrel::TroopsPayload> TroopsPayload;  // to take back
    bool ReturnAll = false;
};
class ReturnUnitFromTowerSlotCmd : public GameCmd<ReturnUnitFromTowerSlotCmd, ReturnUnitFromTowerSlotInput, Void> {
public:
    ReturnUnitFromTowerSlotCmd(int64_t towerId, int32_t slotId, const Ref<TroopsPayload>& troops, bool returnAll);
};

class CollectMineResourcesInput : public Object {
    VANTREL_OBJECT(CollectMineResourcesInput)
    int64_t LocationId = 0;
};
/// What the player's mine has gathered comes with the next refresh.
class CollectMineResourcesCmd : public GameCmd<CollectMineResourcesCmd, CollectMineResourcesInput, int32_t> {
public:
    explicit CollectMineResourcesCmd(const Location& location);

protected:
    void OnOk(const int32_t& output) override;
};

}
