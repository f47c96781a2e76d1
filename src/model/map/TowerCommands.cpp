#include "model/map/TowerCommands.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitNotifications.h"
#include "model/map/UnitWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/sector/TrainingCompletedNotification.h"
#include "model/sector/Troops.h"
#include "net/game/ServerTimeManager.h"
#include "net/user/WaitForUser.h"
#include "platform/analytics/AdvertisingEvents.h"
#include "platform/analytics/AdvertisingManager.h"
#include "services/errors/ClientLogicException.h"
#include "services/errors/ErrorCode.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/MapSettings.h"

namespace vantrel {

VANTREL_TYPE(ContributeResourcesInput, Object, nullptr,
    FIELD(TowerId, "t"),
    FIELD(Resources, "r"),
    FIELD(StartUpgrade, "s"))

VANTREL_TYPE(ContributeFortificationResourcesInput, Object, nullptr,
    FIELD(TowerId, "t"),
    FIELD(Resources, "r"),
    FIELD(FortificationTypeId, "f"),
    FIELD(StartUpgrade, "s"))

VANTREL_TYPE(BoostTowerUpgradeInput, Object, nullptr,
    FIELD(TowerId, "t"),
    FIELD(FortificationTypeId, "f"),
    FIELD(BoostId, "r"))

VANTREL_TYPE(BuyTowerSlotDto, Object, nullptr,
    FIELD(TowerId, "i"),
    FIELD(SlotId, "s"))

VANTREL_TYPE(BuyTowerSlotResultDto, Object, nullptr,
    FIELD(Price, "p"))

VANTREL_TYPE(MutateTroopsInput, Object, nullptr,
    FIELD(TowerId, "l"),
    FIELD(Troops, "t"))

VANTREL_TYPE(MutateTroopsOutput, Object, nullptr,
    FIELD(AntigenUsed, "a"),
    FIELD(ChangedTroops, "t"),
    FIELD(Mutation, "m"))

VANTREL_TYPE(SendAntigenInput, Object, nullptr,
    FIELD(SourceTowerId, "s"),
    FIELD(DestinationTowerId, "d"),
    FIELD(Antigen, "a"))

VANTREL_TYPE(SendAntigenOutput, Object, nullptr,
    FIELD(Transfer, "t"))

VANTREL_TYPE(TowerIdInput, Object, nullptr,
    FIELD(TowerId, "t"))

VANTREL_TYPE(ReturnUnitFromTowerSlotInput, Object, nullptr,
    FIELD(TowerId, "i"),
    FIELD(SlotId, "s"),
    FIELD(TroopsPayload, "t"),
    FIELD(ReturnAll, "r"))

VANTREL_TYPE(CollectMineResourcesInput, Object, nullptr,
    FIELD(LocationId, "i"))

static constinit Logger Log("TowerCommands");

static const TowersSettings& Settings() { return *AppModel::Settings().Features()->Towers; }

/// Null for what the player's alliance doesn't hold, or isn't a tower.
static Ref<LocationTowerData> FindTower(const UserReadGuard& user, int64_t towerId) {
    const auto location = user.Locations()[towerId];
    return location && location->GameData ? location->GameData->TowerData : nullptr;
}

static void ValidateOffer(const Resources& offer) {
    const auto allowed = offer.GoldMoney > 0 ? Resources::FromGoldMoney(offer.GoldMoney)
                                             : Resources::FromTUM(offer.Money, offer.Money, offer.Money);
    if (offer.Money < 0 || !offer.Equals(*allowed))
        throw ClientLogicException(ErrorCode::Generic_WrongResources, "Wrong resources");
}

static void ValidateDailyLimit(const UserReadGuard& user, const Resources& offer, bool startUpgrade) {
    if (offer.GoldMoney > 0 || (startUpgrade && offer.IsEmpty())) return;
    if (user.Alliance().TowerUpdatesToday() >= user.Alliance().GetTowerUpdateLimit())
        throw ClientLogicException(ErrorCode::Location_ExceedDailyLimitForTowerUpdates, "Tower upgrade limit exceeded");
}

static void ValidateMembership(const UserReadGuard& user) {
    if (!user.Alliance().UserInAlliance())
        throw ClientLogicException(ErrorCode::Location_UserIsNotInAlliance, "User is not in alliance");
}

static void ValidateFortificationType(TowerFortificationTypeId typeId) {
    if (typeId < TowerFortificationTypeId::Infantry || typeId > TowerFortificationTypeId::Aerospace)
        throw ClientLogicException("Invalid TowerFortificationTypeId");
}

/// Gives how to take it back.
static Action<UserEditGuard&> CountContribution(UserEditGuard& user) {
    const auto change = [](UserEditGuard& user, int32_t by) {
        user.Alliance().SetTowerUpdatesToday(user.Alliance().TowerUpdatesToday() + by);
    };
    change(user, 1);
    return [change](UserEditGuard& user) { change(user, -1); };
}

static Ref<ResourceTransfer> Transfer(const UserReadGuard& user, DateTime date, const Resources& resources) {
    const auto transfer = New<ResourceTransfer>();
    transfer->UserId = user.Id();
    transfer->Date = date;
    transfer->Resources = resources.Clone();
    return transfer;
}

ContributeResourcesCmd::ContributeResourcesCmd(int64_t towerId, const Resources& resources, bool startUpgrade)
    : UserEditCmd("ContributeResources", [&] {
          const auto input = New<ContributeResourcesInput>();
          input->TowerId = towerId;
          input->Resources = resources.Clone();
          input->StartUpgrade = startUpgrade;
          return input;
      }()) {
    EventCategory = vantrel::EventCategory::Locations;
}

void ContributeResourcesCmd::Validate(const UserReadGuard& user, const Input& input) {
    const auto& offer = *input->Resources;
    if (!user.Resources().IsEnough(input->Resources))
        throw ClientLogicException(ErrorCode::Generic_NotEnoughResources, "Not enough resources");
    ValidateOffer(offer);
    ValidateMembership(user);
    const auto rank = user.Alliance().UserRankId();
    if (rank == AllianceMemberRankId::Invited)
        throw ClientLogicException(ErrorCode::Location_UserIsNotInAlliance, "User is not in alliance");
    if (user.Alliance().UserIsTrial() && rank != AllianceMemberRankId::Leader)
        throw ClientLogicException(ErrorCode::Location_NotEnoughTimeInAllianceToContributeResources,
                                   "User is not enough time in alliance");
    ValidateDailyLimit(user, offer, input->StartUpgrade);
}

void ContributeResourcesCmd::PreEdit(UserEditGuard& user, const Input& input) {
    if (input->Resources->GoldMoney == 0) OnUndo(CountContribution(user));
    user.Resources().Substract(*input->Resources);
    OnUndo([input](UserEditGuard& user) { user.Resources().Add(*input->Resources); });
}

void ContributeResourcesCmd::Edit(UserEditGuard& user, const Input& input, const Ref<Resources>& taken) {
    if (taken) user.Resources().Add(*(input->Resources - taken));
    EditOnFullUserRefresh(user, input, taken);
}

static void UpdateTower(const UserReadGuard& user, const ContributeResourcesInput& input, const Resources& taken) {
    const auto tower = FindTower(user, input.TowerId);
    if (!tower) return Log.Error("ContributeResourcesCmd: Location do not fineded");
    const auto now = AppModel::ServerTime().UtcNow();
    if (taken.GoldMoney > 0) {
        tower->FinishUpgrade();
        tower->AddResourcesHistory(Transfer(user, now, taken));
    } else if (input.Resources->GoldMoney == 0 && !tower->UpgradeFinishTime) {
        tower->AddResourcesHistory(Transfer(user, now, *tower->AddResources(taken)));
        if (input.StartUpgrade && tower->IsFullResourcesStorage()) {
            if (Settings().DelayUpgradeEnabled)
                tower->StartUpgrade(now);
            else
                tower->FinishUpgrade();
        }
    }
    AppModel::LocationNotes().Update(*user.Locations()[input.TowerId]);
}

void ContributeResourcesCmd::EditOnFullUserRefresh(UserEditGuard& user, const Input& input,
                                                   const Ref<Resources>& taken) {
    const auto& resources = taken ? taken : input->Resources;
    UpdateTower(user, *input, *resources);
    user.Buying().UpdateCityBuyables();
    user.Locations().LocationsChanged.Enqueue();
    AppModel::Advertising().FirebaseVirtualCurrency(FirebaseItemCategory::ContributeResources, resources, -1);
}

ContributeFortificationResourcesCmd::ContributeFortificationResourcesCmd(int64_t towerId, const Resources& resources,
                                                                         TowerFortificationTypeId fortificationTypeId,
                                                                         bool startUpgrade)
    : UserEditCmd("ContributeFortificationResources", [&] {
          const auto input = New<ContributeFortificationResourcesInput>();
          input->TowerId = towerId;
          input->Resources = resources.Clone();
          input->FortificationTypeId = fortificationTypeId;
          input->StartUpgrade = startUpgrade;
          return input;
      }()) {}

void ContributeFortificationResourcesCmd::Validate(const UserReadGuard& user, const Input& input) {
    if (!Settings().FortificationEnabled) throw ClientLogicException("Fortification is diesabled");
    ValidateFortificationType(input->FortificationTypeId);
    ValidateOffer(*input->Resources);
    ValidateMembership(user);
    ValidateDailyLimit(user, *input->Resources, input->StartUpgrade);
}

void ContributeFortificationResourcesCmd::PreEdit(UserEditGuard& user, const Input&) {
    OnUndo(CountContribution(user));
}

void ContributeFortificationResourcesCmd::Edit(UserEditGuard& user, const Input& input, const Ref<Resources>& taken) {
    if (taken) user.Resources().Substract(*taken);
    EditOnFullUserRefresh(user, input, taken);
}

static void UpdateFortification(const UserReadGuard& user, const ContributeFortificationResourcesInput& input,
                                const Resources& taken) {
    const auto tower = FindTower(user, input.TowerId);
    if (!tower || user.Locations()[input.TowerId]->GameData->OccupantAllianceId != user.Alliance().UserAllianceId())
        return;
    const auto now = user.Normalization().Time();
    auto& fortification = tower->GetOrAddFortification(input.FortificationTypeId);
    if (fortification.IsMaxLevel() ||
        !LocationWrapperReadOnly::IsImplementedRequiredConditions(*user.Locations()[input.TowerId],
                                                                  input.FortificationTypeId))
        return;
    if (taken.GoldMoney > 0) {
        fortification.FinishUpgrade();
        fortification.AddResourcesHistory(Transfer(user, now, taken));
        return;
    }
    // Only one of a tower's fortifications rises at a time.
    if (fortification.FinishUpgradeTime ||
        (input.StartUpgrade && user.Locations().IsAnyFortificationInProgress(*user.Locations()[input.TowerId])))
        return;
    const auto added = fortification.AddResources(taken);
    if (input.StartUpgrade && fortification.IsFullResourcesStorage()) fortification.StartUpgrade(now);
    if (!added->IsEmpty()) fortification.AddResourcesHistory(Transfer(user, now, *added));
}

void ContributeFortificationResourcesCmd::EditOnFullUserRefresh(UserEditGuard& user, const Input& input,
                                                                const Ref<Resources>& taken) {
    if (taken) UpdateFortification(user, *input, *taken);
    user.Locations().LocationsChanged.Enqueue();
    AppModel::Advertising().FirebaseVirtualCurrency(FirebaseItemCategory::FortificationResources, taken, -1);
}

BoostTowerUpgradeCmd::BoostTowerUpgradeCmd(int64_t towerId, std::optional<TowerFortificationTypeId> fortificationTypeId,
                                           BlackMarketItemId itemId)
    : UserEditCmd("TowerManager.BoostUpgrade", [&] {
          const auto input = New<BoostTowerUpgradeInput>();
          input->TowerId = towerId;
          input->FortificationTypeId = fortificationTypeId;
          input->BoostId = itemId;
          return input;
      }()) {}

static Ref<const BoostTowerUpgradeData> BoostOf(BlackMarketItemId itemId) {
    const auto item = StaticData::Current()->BlackMarketData->GetType(itemId);
    return item ? item->BoostTowerUpgradeData : nullptr;
}

void BoostTowerUpgradeCmd::Validate(const UserReadGuard& user, const Input& input) {
    if (!BoostOf(input->BoostId))
        throw ClientLogicException(Format("Item is not upgrade booster {0}", input->BoostId));
    ValidateMembership(user);
    if (input->FortificationTypeId) ValidateFortificationType(*input->FortificationTypeId);
}

void BoostTowerUpgradeCmd::PreEdit(UserEditGuard& user, const Input& input) {
    OnUndo(user.BlackMarket().UseItem(input->BoostId));
}

/// Moves an upgrade that runs to an earlier time. True when that ends it.
static bool Boost(std::optional<DateTime>& start, std::optional<DateTime>& finish, const BoostTowerUpgradeData& boost,
                  DateTime now) {
    if (!start || !finish) return false;
    const double seconds = boost.IsCoefficient ? boost.BoostValue * (*finish - now).TotalSeconds() : boost.BoostValue;
    start = start->AddSeconds(-seconds);
    finish = finish->AddSeconds(-seconds);
    return *finish <= now;
}

void BoostTowerUpgradeCmd::Edit(UserEditGuard& user, const Input& input) {
    const auto boost = BoostOf(input->BoostId);
    const auto now = user.Normalization().Time();
    if (const auto tower = FindTower(user, input->TowerId)) {
        const auto fortification =
            input->FortificationTypeId ? tower->GetFortification(*input->FortificationTypeId) : nullptr;
        if (!input->FortificationTypeId) {
            if (Boost(tower->UpgradeStartTime, tower->UpgradeFinishTime, *boost, now)) tower->FinishUpgrade();
        } else if (fortification &&
                   Boost(fortification->StartUpgradeTime, fortification->FinishUpgradeTime, *boost, now)) {
            fortification->FinishUpgrade();
        }
    }
    user.Locations().LocationsChanged.Enqueue();
}

BuyTowerUnitSlotCmd::BuyTowerUnitSlotCmd(const Location& location, int32_t slotId)
    : UserEditCmd("BuyTowerUnitSlot",
                  [&] {
                      const auto input = New<BuyTowerSlotDto>();
                      input->TowerId = location.Id;
                      input->SlotId = slotId;
                      return input;
                  }()),
      _payment(FirebaseItemCategory::BuyTowerUnitSlot) {}

void BuyTowerUnitSlotCmd::Validate(const UserReadGuard& user, const Input& input) {
    const auto& configuration = *StaticData::Current()->TowerData;
    if (!configuration.TowerUnitSlotsByLevel || !Settings().DefenderLimitEnabled)
        throw ClientLogicException("Tower limits are not supported by application");
    const auto tower = FindTower(user, input->TowerId);
    if (!tower) throw ClientLogicException("Location is not a tower");
    const auto& owner = user.Locations()[input->TowerId]->GameData->OccupantAllianceId;
    if (!owner) throw ClientLogicException(ErrorCode::Location_TowerIsNotOccupied, "Tower is not occupied");
    if (owner != user.Alliance().UserAllianceId())
        throw ClientLogicException(ErrorCode::Location_TowerIsNotOccupied, "Tower is not occupied.");
    if (tower->Level < 1 || tower->Level > configuration.TowerUnitSlotsByLevel.Count())
        throw ClientLogicException(ErrorCode::Location_TowerNoSlotsForCurrentTowerLevel,
                                   "No slots available for current tower level");
    const auto info = configuration.GetUnitSlot(tower->Level - 1, input->SlotId);
    if (!info || info->IsPayFree())
        throw ClientLogicException(ErrorCode::Location_TowerSlotNotFound, "Requested slot not found");
    const auto slot = tower->GetUnitSlot(input->SlotId);
    if (!slot) throw ClientLogicException(ErrorCode::Location_TowerSlotNotFound, "Tower slot not found");
    if (slot->Bought)
        throw ClientLogicException(ErrorCode::Location_TowerSlotIsAlreadyBought, "Slot is already bought");
    _payment.Require(user, info->Price, "Not enough resources");
}

void BuyTowerUnitSlotCmd::PreEdit(UserEditGuard& user, const Input& input) {
    const auto slot = FindTower(user, input->TowerId)->GetUnitSlot(input->SlotId);
    const auto setBought = [slot](UserEditGuard& user, bool bought) {
        slot->Bought = bought;
        user.Locations().LocationsChanged.Enqueue();
    };
    OnUndo(Change(user, slot->Bought, true, setBought));
    OnUndo(_payment.Pay(user));
}

void BuyTowerUnitSlotCmd::Edit(UserEditGuard& user, const Input&, const Ref<BuyTowerSlotResultDto>& output) {
    _payment.Settle(user, output->Price);
}

/// Where a location lives: requests about it go there.
static int32_t SegmentOf(int64_t locationId) {
    return AppModel::LocationNotes().GetMineById(locationId)->SegmentId;
}

MutateTroopsCmd::MutateTroopsCmd(int64_t towerId, const Ref<Troops>& troops) : GameCmd("MutateTroops", [&] {
    const auto input = New<MutateTroopsInput>();
    input->TowerId = towerId;
    input->Troops = troops;
    return input;
}()) {
    EventCategory = vantrel::EventCategory::Locations;
    Request()->SetSegment(SegmentOf(towerId));
}

void MutateTroopsCmd::OnOk(const Ref<MutateTroopsOutput>& output) {
    if (!output) return;
    const int64_t towerId = Request()->Dto->TowerId;
    auto user = WaitForUser();
    const auto change = [&](const Ref<Unit>& unit) {
        if (unit && unit->TroopsPayload) unit->TroopsPayload->Troops = output->ChangedTroops;
    };
    change(user.Units().Get().FirstOrDefault(UnitIs::ThisUser && UnitIs::InLocation(towerId) &&
                                             !UnitIs::InCooperativeAttack()));
    if (const auto tower = FindTower(user, towerId)) {
        tower->Antigen -= output->AntigenUsed;
        auto& history = tower->AntigenMutationHistory;
        if (!history) history = List<Ref<AntigenMutation>>::New();
        if (output->Mutation) history.Add(output->Mutation);
        change(LocationWrapperReadOnly::FindInSectorUnit(*user.Locations()[towerId], user.Id(), -towerId));
    }
    user.Notifications().Enqueue(New<TroopsMutatedNotification>());
}

SendAntigenCmd::SendAntigenCmd(const Location& sourceLocation, int64_t destinationId, double antigen)
    : GameCmd("SendAntigen", [&] {
          const auto input = New<SendAntigenInput>();
          input->SourceTowerId = sourceLocation.Id;
          input->DestinationTowerId = destinationId;
          input->Antigen = antigen;
          return input;
      }()) {
    Request()->SetSegment(SegmentOf(sourceLocation.Id));
}

void SendAntigenCmd::OnOk(const Ref<SendAntigenOutput>& output) {
    auto user = WaitForUser();
    if (const auto tower = FindTower(user, Request()->Dto->SourceTowerId)) {
        tower->Antigen -= Request()->Dto->Antigen;
        auto& history = tower->AntigenTransferHistory;
        if (!history) history = List<Ref<AntigenTransfer>>::New();
        if (output && output->Transfer) history.Add(output->Transfer);
    }
    user.Notifications().Enqueue(New<AntigenSentNotification>());
}

ReturnTowerAttackingUnitsCmd::ReturnTowerAttackingUnitsCmd(int64_t towerId)
    : GameCmd("ReturnTowerAttackingUnits", [&] {
          const auto input = New<TowerIdInput>();
          input->TowerId = towerId;
          return input;
      }()) {
    EventCategory = vantrel::EventCategory::Units;
    Request()->SetSegment(SegmentOf(towerId));
}

ReturnUnitFromTowerSlotCmd::ReturnUnitFromTowerSlotCmd(int64_t towerId, int32_t slotId,
                                                       const Ref<TroopsPayload>& troops, bool returnAll)
    : GameCmd("ReturnUnitFromTowerSlot", [&] {
          const auto input = New<ReturnUnitFromTowerSlotInput>();
          input->TowerId = towerId;
          input->SlotId = slotId;
          input->TroopsPayload = troops;
          input->ReturnAll = returnAll;
          return input;
      }()) {
    EventCategory = vantrel::EventCategory::Units;
    Request()->SetSegment(SegmentOf(towerId));
}

CollectMineResourcesCmd::CollectMineResourcesCmd(const Location& location) : GameCmd("CollectMineResources", [&] {
    const auto input = New<CollectMineResourcesInput>();
    input->LocationId = location.Id;
    return input;
}()) {
    EventCategory = vantrel::EventCategory::Locations;
    Request()->SetSegment(SegmentOf(location.Id));
}

void CollectMineResourcesCmd::OnOk(const int32_t&) {
    auto user = WaitForUser();
    const auto mine = user.Locations()[Request()->Dto->LocationId];
    if (mine && mine->IsMine()) mine->GameData->MineData->LastCollectionTime = AppModel::ServerTime().UtcNow();
    user.Notifications().Enqueue(New<MineResourcesCollectedNotification>());
}

}
