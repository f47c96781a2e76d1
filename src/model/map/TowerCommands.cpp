#include "model/map/TowerCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/army/TrainingCompletedNotification.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitNotifications.h"
#include "model/army/UnitWrapper.h"
#include "model/commands/WaitForUser.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/UndoStep.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(BuyTowerSlotDto, Object,
    FIELD(TowerId, "i"),
    FIELD(SlotId, "s"))

VANTREL_TYPE(BuyTowerSlotResultDto, Object,
    FIELD(Price, "p"))

VANTREL_TYPE(MutateTroopsInput, Object,
    FIELD(TowerId, "l"),
    FIELD(Troops, "t"))

VANTREL_TYPE(MutateTroopsOutput, Object,
    FIELD(AntigenUsed, "a"),
    FIELD(ChangedTroops, "t"),
    FIELD(Mutation, "m"))

VANTREL_TYPE(SendAntigenInput, Object,
    FIELD(SourceTowerId, "s"),
    FIELD(DestinationTowerId, "d"),
    FIELD(Antigen, "a"))

VANTREL_TYPE(SendAntigenOutput, Object,
    FIELD(Transfer, "t"))

VANTREL_TYPE(TowerIdInput, Object,
    FIELD(TowerId, "t"))

VANTREL_TYPE(ReturnUnitFromTowerSlotInput, Object,
    FIELD(TowerId, "i"),
    FIELD(SlotId, "s"),
    FIELD(TroopsPayload, "t"),
    FIELD(ReturnAll, "r"))

/// Creates the command that buys a slot for troops in this tower.
BuyTowerUnitSlotCmd::BuyTowerUnitSlotCmd(const Location& location, int32_t slotId)
    : UserEditCmd("BuyTowerUnitSlot", MakeInput<BuyTowerSlotDto>([&](auto& input) {
                      input.TowerId = location.Id;
                      input.SlotId = slotId;
                  })),
      _payment(FirebaseItemCategory::BuyTowerUnitSlot) {}

/// Returns the tower with this id. Throws if the player's alliance doesn't hold it.
static Ref<LocationTowerData> RequireAllianceTower(const UserReadGuard& user, int64_t id) {
    auto tower = user.Locations().FindTower(id);
    if (!tower) throw ClientLogicException("Location is not a tower");
    const auto& owningAllianceId = user.Locations()[id]->GameData->OccupantAllianceId;
    if (!owningAllianceId) throw ClientLogicException(ErrorCode::Location_TowerIsNotOccupied, "Tower is not occupied");
    if (owningAllianceId != user.Alliance().UserAllianceId())
        throw ClientLogicException(ErrorCode::Location_TowerIsNotOccupied, "Tower is not occupied.");
    return tower;
}

/// Checks if the player can buy a slot in a tower of the alliance. Each slot has room for the troops of one member.
/// Slots that cost nothing are always unlocked and can't be bought. If the server doesn't limit the number of
/// defenders, nobody needs slots, so none can be bought.
void BuyTowerUnitSlotCmd::Validate(const UserReadGuard& user, const Input& input) {
    const auto& configuration = *StaticData::Current()->TowerData;
    if (!configuration.TowerUnitSlotsByLevel || !Features()->Towers->DefenderLimitEnabled)
        throw ClientLogicException("Tower limits are not supported by application");
    const auto tower = RequireAllianceTower(user, input->TowerId);
    if (tower->Level < 1 || tower->Level > configuration.TowerUnitSlotsByLevel.Count())
        throw ClientLogicException(ErrorCode::Location_TowerNoSlotsForCurrentTowerLevel,
                                   "No slots available for current tower level");
    const auto slotInfo = configuration.GetUnitSlot(tower->Level - 1, input->SlotId);
    if (!slotInfo || slotInfo->IsPayFree())
        throw ClientLogicException(ErrorCode::Location_TowerSlotNotFound, "Requested slot not found");
    const auto slot = tower->GetUnitSlot(input->SlotId);
    if (!slot) throw ClientLogicException(ErrorCode::Location_TowerSlotNotFound, "Tower slot not found");
    if (slot->Bought)
        throw ClientLogicException(ErrorCode::Location_TowerSlotIsAlreadyBought, "Slot is already bought");
    _payment.Require(user, slotInfo->Price, "Not enough resources");
}

/// Unlocks the slot and takes the price before the server has answered.
void BuyTowerUnitSlotCmd::PreEdit(UserEditGuard& user, const Input& input) {
    const auto slot = user.Locations().FindTower(input->TowerId)->GetUnitSlot(input->SlotId);
    const auto setBought = [slot](UserEditGuard& user, bool bought) {
        slot->Bought = bought;
        user.Locations().LocationsChanged.Enqueue();
    };
    AddUndo(Change(user, slot->Bought, true, setBought));
    AddUndo(_payment.Pay(user));
}

void BuyTowerUnitSlotCmd::Edit(UserEditGuard& user, const Input&, const Ref<BuyTowerSlotResultDto>& output) {
    _payment.Settle(user, output->Price);
}

/// A game world consists of several servers, called segments. Returns the segment that handles requests about this
/// location.
static int32_t SegmentOf(int64_t locationId) {
    return AppModel::LocationNotes().GetOrUnknown(locationId)->SegmentId;
}

MutateTroopsCmd::MutateTroopsCmd(int64_t towerId, const Ref<Troops>& troops)
    : GameCmd("MutateTroops", MakeInput<MutateTroopsInput>([&](auto& input) {
                  input.TowerId = towerId;
                  input.Troops = troops;
              })) {
    EventCategory = vantrel::EventCategory::Locations;
    Request()->SetSegment(SegmentOf(towerId));
}

/// Replaces the player's troops in the tower by the mutated troops, which are stronger. A mutation uses up antigen, a
/// resource that only towers have. The mutation is also added to the tower's history.
void MutateTroopsCmd::OnOk(const Ref<MutateTroopsOutput>& output) {
    if (!output) return;
    const int64_t towerId = Request()->Dto->TowerId;
    auto user = WaitForUser();
    const auto setTroops = [&](const Ref<Unit>& unit) {
        if (unit && unit->TroopsPayload) unit->TroopsPayload->Troops = output->ChangedTroops;
    };
    // The troops in the tower are stored in the player's state and in the tower's data, so change them in both. If the
    // player also has a unit there that belongs to a joint attack, this unit isn't mutated, so skip it.
    setTroops(user.Units().Get().FirstOrDefault(UnitIs::ThisUser && UnitIs::InLocation(towerId) &&
                                                !UnitIs::InCooperativeAttack()));
    if (const auto tower = user.Locations().FindTower(towerId)) {
        tower->Antigen -= output->AntigenUsed;
        auto& history = tower->AntigenMutationHistory;
        if (!history) history = List<Ref<AntigenMutation>>::New();
        if (output->Mutation) history.Add(output->Mutation);
        setTroops(LocationWrapper::FindInSectorUnit(*user.Locations()[towerId], user.Id(),
                                                    LocationNoteManager::TargetIdOf(towerId)));
    }
    user.Locations().LocationsChanged.Enqueue();
    user.Notifications().Enqueue(New<TroopsMutatedNotification>());
}

SendAntigenCmd::SendAntigenCmd(const Location& sourceLocation, int64_t destinationId, double antigen)
    : GameCmd("SendAntigen", MakeInput<SendAntigenInput>([&](auto& input) {
                  input.SourceTowerId = sourceLocation.Id;
                  input.DestinationTowerId = destinationId;
                  input.Antigen = antigen;
              })) {
    Request()->SetSegment(SegmentOf(sourceLocation.Id));
}

/// Antigen is a resource that only towers have. Removes the antigen that the player has sent to another tower from the
/// sending tower, and adds the transfer to the history of the sending tower.
void SendAntigenCmd::OnOk(const Ref<SendAntigenOutput>& output) {
    auto user = WaitForUser();
    if (const auto tower = user.Locations().FindTower(Request()->Dto->SourceTowerId)) {
        tower->Antigen -= Request()->Dto->Antigen;
        auto& history = tower->AntigenTransferHistory;
        if (!history) history = List<Ref<AntigenTransfer>>::New();
        if (output && output->Transfer) history.Add(output->Transfer);
    }
    user.Locations().LocationsChanged.Enqueue();
    user.Notifications().Enqueue(New<AntigenSentNotification>());
}

ReturnTowerAttackingUnitsCmd::ReturnTowerAttackingUnitsCmd(int64_t towerId)
    : GameCmd("ReturnTowerAttackingUnits", MakeInput<TowerIdInput>([&](auto& input) { input.TowerId = towerId; })) {
    EventCategory = vantrel::EventCategory::Units;
    Request()->SetSegment(SegmentOf(towerId));
}

/// Creates a command that sends troops home from one of the alliance's towers. Each slot of a tower contains the troops
/// of one player. If `returnAll` is true, all troops in the slot return. Otherwise only `troops` return.
ReturnUnitFromTowerSlotCmd::ReturnUnitFromTowerSlotCmd(int64_t towerId, int32_t slotId,
                                                       const Ref<TroopsPayload>& troops, bool returnAll)
    : GameCmd("ReturnUnitFromTowerSlot", MakeInput<ReturnUnitFromTowerSlotInput>([&](auto& input) {
                  input.TowerId = towerId;
                  input.SlotId = slotId;
                  input.TroopsPayload = troops;
                  input.ReturnAll = returnAll;
              })) {
    EventCategory = vantrel::EventCategory::Units;
    Request()->SetSegment(SegmentOf(towerId));
}
}
