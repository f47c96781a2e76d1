#include "model/economy/ExternalBuildingCommands.h"

#include <algorithm>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingNotifications.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/map/MapPos.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPrize.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(ConstructExternalBuildingInput, Object,
    FIELD(TypeId, "i"),
    FIELD(MapPos, "m"))

VANTREL_TYPE(DeployExternalBuildingInput, Object,
    FIELD(BuildingId, "i"),
    FIELD(MapPos, "m"))

VANTREL_TYPE(ExternalBuildingInput, Object,
    FIELD(Id, "i"))

VANTREL_TYPE(ExternalBuildingOutput, Object,
    FIELD(Building, "b"),
    FIELD(Price, "p"))

/// Call this after each change of an outpost. Notifies the screens, and updates what the player can buy now. For
/// example, the player can't buy a second outpost while the first one is under construction.
static void OnBuildingsChanged(UserEditGuard& user) {
    user.Buying().Update(BuyingCheck::All);
    user.ExternalBuildings().OnChanged.Enqueue();
}

// Functions that check the conditions of the commands.

/// Returns the player's outpost with this id. Throws if it doesn't exist or its type is unknown.
static Ref<ExternalBuilding> RequireBuilding(const UserReadGuard& user, int32_t id) {
    auto building = user.ExternalBuildings().GetBuildingById(id);
    if (!building)
        throw ClientLogicException(ErrorCode::ExternalBuilding_BuildingNotFound, "ExternalBuilding not found");
    if (!building->Type())
        throw ClientLogicException(ErrorCode::Generic_InvalidObjectType, "Invalid ExternalBuilding type");
    return building;
}

static void RequireOnSlot(const ExternalBuilding& building) {
    if (!building.SlotId) throw ClientLogicException(ErrorCode::ExternalSlot_SlotNotFound, "ExternalSlot not found");
}

/// Checks if the player can place one more outpost at this position on the map. Each outpost needs a free slot. The
/// player gets slots by reaching higher levels and from items, up to a limit in the server's settings. Each position
/// has room for only one outpost.
static void RequireSlot(const UserReadGuard& user, const Ref<MapPos>& pos) {
    const auto& buildings = user.ExternalBuildings();
    const int32_t occupiedSlots = buildings.GetOccupiedSlotsCount();
    if (buildings.GetCurrentSlotsLimit() <= occupiedSlots)
        throw ClientLogicException(ErrorCode::ExternalSlot_UserLowLevel, "Cannot allocate next external slot");
    if (occupiedSlots >= Features()->ExternalSlots->TotalSlotsCountLimit())
        throw ClientLogicException(ErrorCode::ExternalSlot_SlotsLimitReached, "ExternalSlots limit reached");
    if (buildings.GetAllSlots().Any([&](const auto& slot) { return AreEqual(slot->Pos, pos); }))
        throw ClientLogicException(ErrorCode::ExternalSlot_SlotIsTaken, "Slot is taken");
}

static void RequireNoConstruction(const UserReadGuard& user) {
    if (user.ExternalBuildings().IsConstructionInProgress())
        throw ClientLogicException(ErrorCode::ExternalBuilding_ConstructionInProgress,
                                   "ExternalBuilding construction already in progress");
}

/// Checks if the player can pay for the next level of an outpost, and owns the buildings and technologies that it
/// requires.
static void RequireBuyable(const UserReadGuard& user, const ExternalBuilding& building,
                           const ExternalBuildingPrice& price) {
    if (!user.ExternalBuildings().CanSubtractPrice(price))
        throw ClientLogicException(ErrorCode::ExternalBuilding_NotEnoughResources,
                                   "Not enough resources to construct ExternalBuilding");
    if (const auto status = building.Buyable().Status; status != BuyableStatus::CanBeBought)
        throw ClientLogicException(ErrorCode::Shop_ObjectCannotBeBought,
                                   Format("Buy validation failed (error {0})", status));
}

// Functions that several commands use.

/// Adds a slot for an outpost at this position on the map, and sets `slotId` to the id of the slot. Returns an undo
/// step that removes the slot. The player gets slots by reaching higher levels, and additional slots from items.
/// Outposts occupy the additional slots first.
static UndoStep OccupySlot(UserEditGuard& user, const Ref<MapPos>& pos, int32_t& slotId) {
    const auto& data = user.RawGameData()->ExternalSlotsData;
    const int32_t oldNextSlotId = data->NextSlotId, oldAdditionalCount = data->OccupiedAdditionalSlotsCount;
    const bool isAdditionalSlot = oldAdditionalCount < data->AdditionalSlotsCount;
    slotId = user.ExternalBuildings().AllocateSlot(pos, isAdditionalSlot)->Id;
    return [=](UserEditGuard& user) {
        user.ExternalBuildings().RemoveSlot(slotId);
        data->NextSlotId = oldNextSlotId;
        data->OccupiedAdditionalSlotsCount = oldAdditionalCount;
    };
}

/// Returns an undo step that restores the start and the end of the current work on an outpost, for example of an
/// upgrade. The step also restores the current production cycle. Call this before you change these times.
static UndoStep KeepWork(const Ref<ExternalBuilding>& building) {
    const auto cycle = building->BonusConstructionInfo();
    return [restoreWork = Keep(*building->ConstructionInfo),
            restoreCycle = cycle ? Keep(*cycle) : UndoStep()](UserEditGuard& user) {
        restoreWork(user);
        restoreCycle.SafeInvoke(user);
    };
}

static UndoStep Pay(UserEditGuard& user, const Ref<const ExternalBuildingPrice>& price) {
    user.ExternalBuildings().SubtractPrice(*price);
    return [price](UserEditGuard& user) { user.ExternalBuildings().RefundPrice(*price); };
}

static void ReportSpentGold(const ExternalBuilding& building, const ExternalBuildingPrice& price) {
    AppModel::Advertising().FirebaseVirtualCurrency(FirebaseItemCategory::ExternalBuildingUpg, price.Resources,
                                                    building.Id);
}

/// Corrects the payment if the server has charged another price (`charged`) than the client has expected (`price`).
/// Then sets `price` to the charged price, which Finish() reports.
static void Settle(UserEditGuard& user, Ref<const ExternalBuildingPrice>& price,
                   const Ref<ExternalBuildingPrice>& charged) {
    if (!charged) return;
    // RefundPrice() adds screws only up to the storage limit, and the rest is lost. So take the new price first, to
    // make room for the refund.
    user.ExternalBuildings().SubtractPrice(*charged);
    user.ExternalBuildings().RefundPrice(*price);
    price = charged;
}

/// Called when the server has accepted a construction, an upgrade or a repair. Sets its start and end to the server's
/// values.
static void OnStarted(UserEditGuard& user, ExternalBuilding& building, const Ref<ExternalBuilding>& received) {
    if (received) {
        building.ConstructionInfo->ConstructionStartTime = received->ConstructionInfo->ConstructionStartTime;
        building.ConstructionInfo->ConstructionFinishTime = received->ConstructionInfo->ConstructionFinishTime;
    }
    user.ExternalBuildings().UpdateBonuses(building);  // the production pauses during a repair
    OnBuildingsChanged(user);
}

/// Creates a command that builds an outpost of this type at this position on the map.
ConstructExternalBuildingCmd::ConstructExternalBuildingCmd(ExternalBuildingTypeId typeId, const Ref<MapPos>& mapPos)
    : UserEditCmd("ConstructExternalBuilding", MakeInput<Input>([&](auto& input) {
                      input.TypeId = typeId;
                      input.MapPos = mapPos;
                  })) {}

/// Checks if the player can build an outpost, which is a building on the map, outside of the base. The player can own
/// one outpost of each type. Only one outpost can be under construction at a time.
void ConstructExternalBuildingCmd::Validate(const UserReadGuard& user, const Ref<Input>& input) {
    const auto& buildings = user.ExternalBuildings();
    RequireSlot(user, input->MapPos);
    RequireNoConstruction(user);
    const auto building = buildings.GetBuilding(input->TypeId);
    const auto type = building->Type();
    if (!type) throw ClientLogicException(ErrorCode::Generic_InvalidObjectType, "Invalid ExternalBuilding type");
    // GetBuilding() never returns null. If the player has no outpost of this type yet, it returns the object that the
    // shop offers, whose id is -1.
    const bool isOwned = building->Id >= 0;
    const bool canHaveOutposts = buildings.HasData();
    if (!canHaveOutposts || isOwned)
        throw ClientLogicException(ErrorCode::ExternalBuilding_ValidateConstructFailed, "Already constructed building");
    _price = type->GetLevelInfo(1)->Price;
    RequireBuyable(user, *building, *_price);
}

/// Places the outpost on the map and takes the payment. This happens at once, before the server has answered.
void ConstructExternalBuildingCmd::PreEdit(UserEditGuard& user, const Ref<Input>& input) {
    // If the server refuses the command, the undo steps run in reverse order. OnBuildingsChanged() must run last, when
    // the old state is restored. So add it first.
    AddUndo(&OnBuildingsChanged);
    int32_t slotId = 0;
    AddUndo(OccupySlot(user, input->MapPos, slotId));  // adds the slot now and sets `slotId`
    _building = user.ExternalBuildings().AddBuilding(input->TypeId, slotId);
    AddUndo([building = _building](UserEditGuard& user) {
        user.ExternalBuildings().RemoveBuilding(building);
        --user.RawGameData()->ExternalSlotsData->BuildingsData->NextBuildingId;
    });
    AddUndo(Pay(user, _price));
    OnBuildingsChanged(user);
}

void ConstructExternalBuildingCmd::Edit(UserEditGuard& user, const Ref<Input>&, const Ref<Output>& output) {
    Settle(user, _price, output->Price);
    OnStarted(user, *_building, output->Building);
}

void ConstructExternalBuildingCmd::Finish(UserEditGuard&, const Ref<Input>&, const Ref<Output>&) {
    ReportSpentGold(*_building, *_price);
}

/// Checks if the player can start to build the next level of an outpost. The outpost must be on the map and ready.
void UpgradeExternalBuildingCmd::Validate(const UserReadGuard& user, const Ref<Input>& input) {
    RequireNoConstruction(user);
    _building = RequireBuilding(user, input->Id);
    RequireOnSlot(*_building);
    // A broken outpost must be repaired before it can be upgraded. An outpost that is still being placed can't be
    // upgraded either.
    if (_building->IsBroken)
        throw ClientLogicException(ErrorCode::ExternalBuilding_BuildingIsBroken, "ExternalBuilding is broken");
    if (_building->IsDeploying)
        throw ClientLogicException(ErrorCode::ExternalBuilding_ConstructionInProgress, "ExternalBuilding is deploying");
    const auto nextLevelInfo = _building->Type()->GetLevelInfo(_building->ConstructionInfo->Level + 1);
    if (!nextLevelInfo)
        throw ClientLogicException(ErrorCode::ExternalBuilding_MaximumLevelReached,
                                   "ExternalBuilding maximum level reached");
    _price = nextLevelInfo->Price;
    RequireBuyable(user, *_building, *_price);
}

/// Takes the payment and starts the upgrade before the server has answered. The outpost continues to produce during the
/// upgrade.
void UpgradeExternalBuildingCmd::PreEdit(UserEditGuard& user, const Ref<Input>&) {
    // If the server refuses the command, the undo steps run in reverse order. OnBuildingsChanged() must run last, when
    // the old state is restored. So add it first.
    AddUndo(&OnBuildingsChanged);
    AddUndo(KeepWork(_building));
    AddUndo(Pay(user, _price));
    const auto nextLevelInfo = _building->Type()->GetLevelInfo(_building->ConstructionInfo->Level + 1);
    user.ExternalBuildings().StartWork(*_building, nextLevelInfo->ConstructionMinutes);
    user.ExternalBuildings().UpdateBonuses(*_building);
    OnBuildingsChanged(user);
}

void UpgradeExternalBuildingCmd::Edit(UserEditGuard& user, const Ref<Input>&, const Ref<Output>& output) {
    Settle(user, _price, output->Price);
    if (output->Building) _building->ConstructionInfo->Level = output->Building->ConstructionInfo->Level;
    OnStarted(user, *_building, output->Building);
}

void UpgradeExternalBuildingCmd::Finish(UserEditGuard&, const Ref<Input>&, const Ref<Output>&) {
    ReportSpentGold(*_building, *_price);
}

/// Creates the command that moves an outpost from the storage to this position on the map.
DeployExternalBuildingCmd::DeployExternalBuildingCmd(int32_t id, const Ref<MapPos>& mapPos)
    : UserEditCmd("DeployExternalBuilding", MakeInput<Input>([&](auto& input) {
                      input.BuildingId = id;
                      input.MapPos = mapPos;
                  })) {}

/// Checks if an outpost can be moved from the storage to this position on the map.
void DeployExternalBuildingCmd::Validate(const UserReadGuard& user, const Ref<Input>& input) {
    RequireSlot(user, input->MapPos);
    if (RequireBuilding(user, input->BuildingId)->SlotId)
        throw ClientLogicException(ErrorCode::ExternalBuilding_AlreadyActive, "ExternalBuilding is already active");
}

/// Places the outpost on the map before the server has answered. It takes some time until the outpost is ready.
void DeployExternalBuildingCmd::PreEdit(UserEditGuard& user, const Ref<Input>& input) {
    // If the server refuses the command, the undo steps run in reverse order. OnBuildingsChanged() must run last, when
    // the old state is restored. So add it first.
    AddUndo(&OnBuildingsChanged);
    const auto building = user.ExternalBuildings().GetBuildingById(input->BuildingId);
    AddUndo(KeepWork(building));
    AddUndo(Keep(*building));
    int32_t slotId = 0;
    AddUndo(OccupySlot(user, input->MapPos, slotId));  // adds the slot now and sets `slotId`
    building->SlotId = slotId;
    building->IsDeploying = true;
    // Placing an outpost takes as long as repairing it. An outpost has level 0 if it was put into the storage during
    // its first construction. There is no repair time for level 0, so use the time of level 1.
    user.ExternalBuildings().StartWork(*building, building->LevelInfo(/*least=*/1)->ReviveMinutes);
    OnBuildingsChanged(user);
}

/// Checks if the player can put this outpost into the storage. It must be on the map and must not be broken.
void HideExternalBuildingCmd::Validate(const UserReadGuard& user, const Ref<Input>& input) {
    const auto building = RequireBuilding(user, input->Id);
    RequireOnSlot(*building);
    if (building->IsBroken)
        throw ClientLogicException(ErrorCode::ExternalBuilding_BuildingIsBroken, "ExternalBuilding is broken");
    _slotId = *building->SlotId;
}

/// Puts an outpost into the storage before the server has answered. Its place on the map becomes free.
void HideExternalBuildingCmd::PreEdit(UserEditGuard& user, const Ref<Input>& input) {
    auto& buildings = user.ExternalBuildings();
    const auto building = buildings.GetBuildingById(input->Id);
    // Slots that the player got from items are called additional. Only the number of occupied additional slots is
    // stored, not which slots they are. HideBuilding() reduces this number by 1 if it isn't 0. In this case, the undo
    // step must increase it again.
    const bool isAdditionalSlot = buildings.GetOccupiedItemAdditionalSlotsCount() > 0;
    const auto state = New<ExternalBuildingUndoState>(building, buildings.GetSlotById(_slotId), isAdditionalSlot);
    buildings.HideBuilding(*building);
    AddUndo([state](UserEditGuard& user) {
        user.ExternalBuildings().UndoHide(*state);
        OnBuildingsChanged(user);
    });
    OnBuildingsChanged(user);
    user.Notifications().Enqueue(New<ExternalBuildingInStorageNotification>(building));
}

/// Called when the server has put the outpost into the storage. Sends the troops of the outpost home, because an
/// outpost in the storage can't hold troops.
void HideExternalBuildingCmd::Edit(UserEditGuard& user, const Ref<Input>&) {
    const auto features = Features();
    auto& units = user.Units();
    const auto ownUnits = units.Get().Where(UnitIs::ThisUser && UnitIs::WithTarget(user.Id()) && UnitIs::TroopsPayload);
    for (const auto& unit : ownUnits) {
        if (unit->TargetExternalSlotId != _slotId) continue;
        const bool hasArrived = static_cast<bool>(unit->StateInTargetSector);
        // Troops that are still on the way to the outpost are home at once. A setting decides if they go to the bunker,
        // where attackers can't reach them.
        if (!hasArrived) {
            units.TroopsAreHome(unit, features->HideTroopsToBunker);
            continue;
        }
        // Troops that have arrived at the outpost need some time to march home.
        unit->MoveBack(user.Normalization().Time(),
                       TimeSpan::FromSeconds(features->ExternalSlots->SecondsMovingToSlot));
        units.OnUnitStateChanged.Enqueue(unit);
    }
    // The construction of an outpost pauses while the outpost is in the storage. So another construction can continue
    // now.
    user.ExternalBuildings().TryStartPausedConstruction();
    OnBuildingsChanged(user);
}

void ReviveExternalBuildingCmd::Validate(const UserReadGuard& user, const Ref<Input>& input) {
    _building = RequireBuilding(user, input->Id);
    if (!_building->IsBroken)
        throw ClientLogicException(ErrorCode::ExternalBuilding_AlreadyActive, "ExternalBuilding is already active");
}

void ReviveExternalBuildingCmd::PreEdit(UserEditGuard& user, const Ref<Input>&) {
    AddUndo(&OnBuildingsChanged);
    AddUndo(KeepWork(_building));
    user.ExternalBuildings().StartWork(*_building, _building->LevelInfo(1)->ReviveMinutes);
    user.ExternalBuildings().UpdateBonuses(*_building);
    OnBuildingsChanged(user);
}

void ReviveExternalBuildingCmd::Edit(UserEditGuard& user, const Ref<Input>&, const Ref<Output>& output) {
    OnStarted(user, *_building, output->Building);
}

/// Checks if the outpost has produced screws or rewards that the player can collect.
void CollectPrizesCmd::Validate(const UserReadGuard& user, const Ref<Input>& input) {
    const auto building = RequireBuilding(user, input->Id);
    RequireOnSlot(*building);
    if (!building->BonusConstructionInfo())
        throw ClientLogicException(ErrorCode::ExternalBuilding_CollectPrizeError,
                                   "ExternalBuilding has no prize factory");
    if (building->ProducedBonusesEmpty())
        throw ClientLogicException(ErrorCode::ExternalBuilding_CollectPrizeError, "ExternalBuilding producedCount = 0");
}

/// Moves the products of the outpost to the player's storage before the server has answered.
void CollectPrizesCmd::PreEdit(UserEditGuard& user, const Ref<Input>& input) {
    const auto building = user.ExternalBuildings().GetBuildingById(input->Id);
    // An outpost stops its production when its own storage is full. Collecting the products empties the storage, so the
    // production continues.
    const auto updateProduction = [building](UserEditGuard& user) {
        user.ExternalBuildings().UpdateBonuses(*building);
        OnBuildingsChanged(user);
    };
    // Undo steps run in reverse order. So this step runs last, and ends the production that `updateProduction` starts.
    AddUndo(Keep(*building->BonusConstructionInfo()));
    AddUndo(updateProduction);
    // Rewards that don't fit into the player's storage are lost. The notification must not show them, so remember the
    // free space.
    _freeStorageBefore = RewardRoom(user);
    if (building->IsScrewsFactory())
        CollectScrews(user, building);
    else
        CollectPrizes(user, building);
    updateProduction(user);
}

/// Gives the player the screws that the outpost has produced. Screws that don't fit into the storage are lost. Some
/// quests count collected screws. Edit() updates these quests later, when the server has accepted the command.
void CollectPrizesCmd::CollectScrews(UserEditGuard& user, const Ref<ExternalBuilding>& building) {
    _producedScrews = building->ScrewsFactory->ProducedScrews;
    building->ScrewsFactory->ProducedScrews = 0;
    const double added = user.ExternalBuildings().AddScrews(_producedScrews, /*tryCompletePeriodicQuests=*/false);
    AddUndo([building, added, produced = _producedScrews](UserEditGuard& user) {
        building->ScrewsFactory->ProducedScrews = produced;
        user.ExternalBuildings().SubtractScrews(added);
    });
    _prize = New<UserPrize>();  // for the notification
    _prize->ExternalBuildingScrews = _producedScrews;
}

/// Merges all rewards that the outpost has produced, and gives them to the player.
void CollectPrizesCmd::CollectPrizes(UserEditGuard& user, const Ref<ExternalBuilding>& building) {
    const auto producedPrizes = building->UserPrizeFactory->ProducedPrizes;
    building->UserPrizeFactory->ProducedPrizes = List<Ref<UserPrize>>::New();
    _prize = New<UserPrize>();
    for (const auto& prize : producedPrizes) _prize = _prize->Merge(prize);
    const auto state = user.Shop().GivePrize(*_prize);
    AddUndo([=, prize = _prize](UserEditGuard& user) {
        user.Shop().UndoGivePrize(*state, *prize);
        building->UserPrizeFactory->ProducedPrizes = producedPrizes;
    });
}

void CollectPrizesCmd::Edit(UserEditGuard& user, const Ref<Input>&) {
    // Some quests count collected screws. If the outpost produces rewards, `_producedScrews` is 0. In this case,
    // GivePrize() has already counted the screws in the rewards.
    if (_producedScrews > 0) ExternalBuildingsWrapper::CountCollectedScrews(user, _producedScrews);
}

void CollectPrizesCmd::Finish(UserEditGuard& user, const Ref<Input>&) {
    user.Notifications().Enqueue(New<ExternalBuildingPrizeCollectedNotification>(_prize, _freeStorageBefore));
}

}
