#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/Resources.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class AntigenMutation;
class AntigenTransfer;
class Location;
class Troops;
class TroopsPayload;

// Commands for the towers that the player's alliance holds, and for the troops in them.

class BuyTowerSlotDto : public Object {
    VANTREL_OBJECT(BuyTowerSlotDto)
    int64_t TowerId = 0;
    int32_t SlotId = 0;
};
class BuyTowerSlotResultDto : public Object {
    VANTREL_OBJECT(BuyTowerSlotResultDto)
    Ref<Resources> Price;
};
/// Buys a slot in a tower, so that one more player can place troops there.
class BuyTowerUnitSlotCmd : public UserEditCmd<BuyTowerUnitSlotCmd, BuyTowerSlotDto, BuyTowerSlotResultDto> {
public:
    BuyTowerUnitSlotCmd(const Location& location, int32_t slotId);

protected:
    using Input = Ref<BuyTowerSlotDto>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Ref<BuyTowerSlotResultDto>& output) override;
    void Finish(UserEditGuard&, const Input&, const Ref<BuyTowerSlotResultDto>&) override { _payment.Report(); }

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
    Ref<Troops> ChangedTroops;  // all of the player's troops in the tower after the mutation
    Ref<AntigenMutation> Mutation;
};
/// Turns the player's troops in a tower into mutants, which are stronger. This uses up antigen, a resource that only
/// towers have.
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
/// Sends antigen, a resource that only towers have, from one tower to another. A part of the antigen is lost on the
/// way, see `LocationWrapper::GetAntigenTransferPenalty`.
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
/// Calls back the player's units that are on their way to attack a tower. The client sees their new state after the
/// next refresh.
class ReturnTowerAttackingUnitsCmd : public GameCmd<ReturnTowerAttackingUnitsCmd, TowerIdInput, Void> {
public:
    explicit ReturnTowerAttackingUnitsCmd(int64_t towerId);
};

class ReturnUnitFromTowerSlotInput : public Object {
    VANTREL_OBJECT(ReturnUnitFromTowerSlotInput)
    int64_t TowerId = 0;
    int32_t SlotId = 0;
    Ref<vantrel::TroopsPayload> TroopsPayload;  // the troops that return
    bool ReturnAll = false;
};
class ReturnUnitFromTowerSlotCmd : public GameCmd<ReturnUnitFromTowerSlotCmd, ReturnUnitFromTowerSlotInput, Void> {
public:
    ReturnUnitFromTowerSlotCmd(int64_t towerId, int32_t slotId, const Ref<TroopsPayload>& troops, bool returnAll);
};

}
