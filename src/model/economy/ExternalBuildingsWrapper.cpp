/*
 * Manages a player's outposts, their slots on the map and their screws, which are all stored in
 * `ExternalSlotsData`. Queries read this data anew on each call, and bonuses, robot defence and
 * mine production are summed over the deployed outposts from the figures of their current level.
 * To place a new outpost, a caller gets a slot from AllocateSlot() and passes its id to
 * AddBuilding(). Neither takes payment, so CanSubtractPrice() and SubtractPrice() are separate
 * steps. Slots and outposts are also removed separately, and each change to the list of slots ends
 * with ShowSlots().
 */
#include "model/economy/ExternalBuildingsWrapper.h"

#include <algorithm>
#include <cmath>

#include "base/Clone.h"
#include "base/Number.h"
#include "core/AppModel.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingTypeIdExtensions.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

VANTREL_USER_PART(ExternalBuildingsWrapper, ExternalSlotsData)

static Ref<ExternalBuildingsData> GetBuildingsData(const UserGameData& data) {
    // Slots can exist without data for outposts, so both levels are checked. Null here means that
    // the player has no outposts feature, and callers turn it into 0, an empty list or no action.
    return data.ExternalSlotsData ? data.ExternalSlotsData->BuildingsData : nullptr;
}

// Copies the outpost at the moment of construction, so create this object before the outpost is
// changed. `Building` still refers to the live object, which UndoHide() later overwrites with the
// copy.
ExternalBuildingUndoState::ExternalBuildingUndoState(const Ref<ExternalBuilding>& building,
                                                     const Ref<ExternalSlot>& slot, bool isAdditionalSlot)
    : Building(building), Before(Clone(building)), Slot(slot), IsAdditionalSlot(isAdditionalSlot) {}

bool ExternalBuildingsWrapper::HasData() const { return GetBuildingsData(GameData()) != nullptr; }

bool ExternalBuildingsWrapper::IsExternalSlotsAvailable() const { return HasData() && GetBaseSlotsCount() > 0; }

List<Ref<ExternalSlot>> ExternalBuildingsWrapper::GetAllSlots() const {
    const auto& data = GameData().ExternalSlotsData;
    // The filter accepts every slot. It only turns the cached list into a plain `List`.
    return data && data->Slots ? data->Slots.Where([](const auto&) { return true; }) : List<Ref<ExternalSlot>>::New();
}

Ref<ExternalSlot> ExternalBuildingsWrapper::GetSlotById(int32_t slotId) const {
    const auto& data = GameData().ExternalSlotsData;
    return data && data->Slots ? data->Slots.Get(slotId) : nullptr;
}

int32_t ExternalBuildingsWrapper::GetItemAdditionalSlotsCount() const {
    const auto& data = GameData().ExternalSlotsData;
    return data ? data->AdditionalSlotsCount : 0;
}

int32_t ExternalBuildingsWrapper::GetOccupiedItemAdditionalSlotsCount() const {
    const auto& data = GameData().ExternalSlotsData;
    return data ? data->OccupiedAdditionalSlotsCount : 0;
}

int32_t ExternalBuildingsWrapper::GetEffectAdditionalSlotsCount() const {
    return ToInt32(Owner().Effect().GetPowerEffect(EffectTypeId::AdditionalExternalSlots));
}

int32_t ExternalBuildingsWrapper::GetEffectAdditionalSlotsLimit() {
    // The limit is a property of the shop item that grants the effect. It is 0 if the item is not
    // found, has no effect data or sets no value for parallel usage.
    const auto item = StaticBlackMarketData::Find(BlackMarketItemId::EffectAdditionalExternalSlots1C30D);
    return item && item->EffectData ? item->EffectData->ParallelUsage.value_or(0) : 0;
}

int32_t ExternalBuildingsWrapper::GetBaseSlotsCount() const {
    const auto& unlocks = Features()->ExternalSlots->SlotUnlockLevels;
    const int32_t level = Owner().Experience().Level();
    // Each entry is the level that unlocks one more slot, and reaching it exactly is enough. With
    // the entries 5, 10 and 20, a player of level 10 has 2 slots.
    return unlocks ? unlocks.Count([&](int32_t unlock) { return unlock <= level; }) : 0;
}

int32_t ExternalBuildingsWrapper::GetCurrentSlotsLimit() const {
    return GetItemAdditionalSlotsCount() + GetEffectAdditionalSlotsCount() + GetBaseSlotsCount();
}

List<Ref<Unit>> ExternalBuildingsWrapper::GetUnitsOnSlot(int32_t slotId) const {
    // The sector condition comes first because slot ids are numbered per player, so the same id
    // can also occur in another player's data.
    return Owner().Units().Get().Where(UnitIs::InThisUserSector && (UnitIs::ThisUser || UnitIs::Ally) &&
                                      UnitIs::InExternalSlot(slotId));
}

List<Ref<ExternalBuilding>> ExternalBuildingsWrapper::GetAllBuildings() const {
    const auto data = GetBuildingsData(GameData());
    return data && data->Buildings ? data->Buildings : List<Ref<ExternalBuilding>>::New();
}

List<Ref<ExternalBuilding>> ExternalBuildingsWrapper::GetAllBuiltBuildings() const {
    return GetAllBuildings().Where([](const auto& building) { return building->SlotId.has_value(); });
}

int32_t ExternalBuildingsWrapper::GetBrokenCount() const {
    return GetAllBuildings().Count([](const auto& building) {
        // StartWork() sets a finish time when a repair begins, so a broken outpost without one is
        // still waiting for its repair.
        return building->IsBroken && !building->ConstructionInfo->ConstructionFinishTime;
    });
}

List<Ref<ExternalBuilding>> ExternalBuildingsWrapper::GetDeployedBuildings() const {
    return GetAllBuildings().Where(&ExternalBuilding::IsActive);
}

Ref<ExternalBuilding> ExternalBuildingsWrapper::GetBuildingById(int32_t id) const {
    return GetAllBuildings().FirstOrDefault([&](const auto& building) { return building->Id == id; });
}

Ref<ExternalBuilding> ExternalBuildingsWrapper::GetBuildingBySlotId(int32_t slotId) const {
    // An outpost in storage has no `SlotId`, and an empty optional never equals a number, so
    // stored outposts can't match.
    return GetAllBuildings().FirstOrDefault([&](const auto& building) { return building->SlotId == slotId; });
}

Ref<ExternalBuilding> ExternalBuildingsWrapper::GetBuilding(ExternalBuildingTypeId typeId) const {
    // The player's own outpost takes precedence even if it is in storage or broken. The shop is
    // asked only if there is none of this type.
    const auto own = GetAllBuildings().FirstOrDefault([&](const auto& building) { return building->TypeId == typeId; });
    return own ? own : Owner().Buying().GetBuyingExternalBuilding(static_cast<int32_t>(typeId));
}

bool ExternalBuildingsWrapper::CheckBuildingRequirementsMet(const Ref<ExternalBuilding>& building) const {
    const auto type = building ? building->Type() : nullptr;
    return type && Owner().Experience().Level() >= type->UserLevelRequired;
}

/// Returns the sum of one kind of bonus that the deployed outposts give to this type of troops, in percent. `bonus`
/// selects the attack, the defence or the speed.
double ExternalBuildingsWrapper::GetTroopsBonus(
    int32_t troopsTypeId, Dictionary<int32_t, int32_t> ExternalBuildingTroopsBonus::*bonus) const {
    return GetDeployedBuildings().Sum([&](const auto& building) {
        const auto level = building->LevelInfo();
        // An outpost without level data or without this kind of bonus adds 0, as does one whose
        // table lacks the troops type. If two outposts give 10 and 5 percent, the result is 15.
        const auto& byType = level && level->TroopsBonus ? (*level->TroopsBonus).*bonus : nullptr;
        return byType ? byType.GetValueOrDefault(troopsTypeId) : 0;
    });
}

double ExternalBuildingsWrapper::GetTroopsAttackBonus(int32_t troopsTypeId) const {
    return GetTroopsBonus(troopsTypeId, &ExternalBuildingTroopsBonus::AttackBonus);
}
double ExternalBuildingsWrapper::GetTroopsDefenceBonus(int32_t troopsTypeId) const {
    return GetTroopsBonus(troopsTypeId, &ExternalBuildingTroopsBonus::DefenceBonus);
}
double ExternalBuildingsWrapper::GetTroopsMoveSpeedBonus(int32_t troopsTypeId) const {
    return GetTroopsBonus(troopsTypeId, &ExternalBuildingTroopsBonus::SpeedBonus);
}

/// The code also calls robots towers. In the configuration, each level of a robot names a type of troops
/// (`TroopsTypeId`). The robot has the average defence of one unit of this type.
double ExternalBuildingsWrapper::GetPureTowerDefence() const {
    // Each robot is rounded before the sum, so two robots with an average defence of 10.7 give 20,
    // not 21. Outposts that aren't robots and robots with incomplete configuration add 0.
    return GetDeployedBuildings().Sum([](const auto& building) {
        if (!ExternalBuildingTypeIdExtensions::IsRobot(building->TypeId)) return 0.0;
        const auto levelInfo = building->LevelInfo();
        if (!levelInfo || !levelInfo->RobotInfo) return 0.0;
        const auto robotType = StaticData::GetObjectType(static_cast<int32_t>(levelInfo->RobotInfo->TroopsTypeId));
        const auto stats = robotType && robotType->TroopsInfo ? robotType->TroopsInfo->Stats() : nullptr;
        if (!stats || !stats->BattleParameters) return 0.0;
        return std::trunc(stats->BattleParameters->GetAverageDefence());  // round down for each robot
    });
}

double ExternalBuildingsWrapper::GetTowerDefenceTotal() const {
    // The percentage applies to the sum of the robots, which is already rounded, and the result
    // isn't rounded again.
    return GetPureTowerDefence() * (1 + Owner().Sector().GetTotalDefenceBonus(/*isExternalBuilding=*/false) / 100);
}

bool ExternalBuildingsWrapper::IsConstructionInProgress() const {
    return GetAllBuildings().Any([](const auto& building) {
        // StartWork() sets the same start time for constructions, repairs and deployments. The
        // other two conditions exclude repairs and deployments, so that only constructions and
        // upgrades count.
        return building->ConstructionInfo && building->ConstructionInfo->ConstructionStartTime && !building->IsBroken &&
               !building->IsDeploying;
    });
}

Ref<Resources> ExternalBuildingsWrapper::GetMineResources() const {
    Ref<Resources> production;
    for (const auto& building : GetDeployedBuildings()) {
        if (!ExternalBuildingTypeIdExtensions::IsMine(building->TypeId)) continue;
        // Created at the first mine, so that null means no active mines. A mine without configured
        // resources still leads to an empty object instead of null.
        if (!production) production = New<Resources>();
        const auto levelInfo = building->LevelInfo();
        if (levelInfo && levelInfo->Resources) production->Add(*levelInfo->Resources);
    }
    return production;
}

double ExternalBuildingsWrapper::GetScrews() const {
    const auto data = GetBuildingsData(GameData());
    return data ? data->Screws : 0;
}

bool ExternalBuildingsWrapper::CanSubtractPrice(const ExternalBuildingPrice& price) const {
    return Owner().Resources().IsEnough(price.Resources) && price.Screws <= GetScrews();
}

/// Returns how many screws the player can store. Screws are the currency for outposts. The limit depends on the level
/// of the command centre, and is 0 without a command centre.
double ExternalBuildingsWrapper::GetCommandCenterScrewsLimit() const {
    const auto features = Features();
    if (!features->ExternalSlots->BuildingsEnabled() || !GetBuildingsData(GameData())) return 0;
    const auto& limitByLevel = features->ExternalSlots->BuildingsSettings->MaxScrewsByCommandCenterLevel;
    // The minimum level of 1 keeps the index below from becoming negative. With three limits, a
    // centre of level 5 uses index min(5, 3) - 1 = 2, which is the last one.
    const auto center = Owner().Sector().GetBuildingByType(BuildingTypeId::BuildingIdCommandCenter, /*minLevel=*/1);
    if (!center || limitByLevel.IsNullOrEmpty()) return 0;
    // The list begins with level 1. Its last limit also counts for all higher levels.
    return limitByLevel[std::min(center->Level(), limitByLevel.Count()) - 1];
}

// Doesn't check the balance, which would become negative if `screws` exceeds it. Check with
// CanSubtractScrews() or CanSubtractPrice() first.
void ExternalBuildingsWrapper::SubtractScrews(double screws) {
    if (const auto data = GetBuildingsData(GameData())) data->Screws -= screws;
}

double ExternalBuildingsWrapper::AddScrews(double screws, bool tryCompletePeriodicQuests) {
    const auto data = GetBuildingsData(GameData());
    if (!data || !Features()->ExternalSlots->BuildingsEnabled()) return 0;
    // If the player already has more screws than the limit, adding some must not reduce them to the limit.
    const double oldAmount = data->Screws;
    // With a limit of 100, adding 30 to 90 stores 100 and returns 10. If the player already has
    // 120, the limit becomes 120, so the amount stays and the result is 0.
    const double limit = std::max(oldAmount, GetCommandCenterScrewsLimit());
    data->Screws = std::min(oldAmount + screws, limit);
    if (tryCompletePeriodicQuests) CountCollectedScrews(*UserEditGuard::Current(), screws);
    return data->Screws - oldAmount;
}

void ExternalBuildingsWrapper::CountCollectedScrews(UserEditGuard& user, double screws) {
    const auto questSource = New<ComplexSource>();
    questSource->Screws = ToInt64(screws);
    QuestCompletionPeriodic::TryComplete(user, PeriodicQuestPrototypeId::CollectScrews, questSource);
}

void ExternalBuildingsWrapper::SubtractPrice(const ExternalBuildingPrice& price) {
    if (price.Resources) Owner().Resources().Subtract(*price.Resources);
    SubtractScrews(price.Screws);
}

void ExternalBuildingsWrapper::RefundPrice(const ExternalBuildingPrice& price) {
    if (price.Resources) Owner().Resources().Add(*price.Resources);
    // Returned screws aren't newly collected, so quests must not count them. The storage limit
    // still applies to them.
    AddScrews(price.Screws, /*tryCompletePeriodicQuests=*/false);
}

void ExternalBuildingsWrapper::SetItemAdditionalSlotsCount(int32_t count) {
    if (const auto& data = GameData().ExternalSlotsData) data->AdditionalSlotsCount = count;
}

Ref<ExternalSlot> ExternalBuildingsWrapper::AllocateSlot(const Ref<MapPos>& pos, bool isAdditionalSlot) {
    auto slot = New<ExternalSlot>();
    slot->Id = GameData().ExternalSlotsData->NextSlotId++;
    slot->Pos = pos;
    // The position is set before this call, because AddSlot() publishes the slots through
    // ShowSlots() at once.
    AddSlot(slot, isAdditionalSlot);
    return slot;
}

void ExternalBuildingsWrapper::AddSlot(const Ref<ExternalSlot>& slot, bool isAdditionalSlot) {
    const auto& data = GameData().ExternalSlotsData;
    if (!data) return;
    if (!data->Slots) data->Slots = CachedList<ExternalSlot, int32_t>::New();
    // Must come before the counter changes. Otherwise, adding the same slot twice would count an
    // additional slot twice.
    if (data->Slots.Contains(slot)) return;
    data->Slots.Add(slot);
    // Adds 1 for true and 0 for false.
    data->OccupiedAdditionalSlotsCount += isAdditionalSlot;
    ShowSlots();
}

/// Removes the slot of an outpost, so that its place on the map becomes free. Does nothing if `slotId` is null.
void ExternalBuildingsWrapper::RemoveSlot(std::optional<int32_t> slotId) {
    const auto slot = slotId ? GetSlotById(*slotId) : nullptr;
    if (!slot) return;
    auto& data = *GameData().ExternalSlotsData;
    data.Slots.Remove(slot);
    // Some slots come from items. The state only contains how many of them are occupied, not which ones. If there are
    // any, assume that the removed slot is one of them.
    if (data.OccupiedAdditionalSlotsCount > 0) --data.OccupiedAdditionalSlotsCount;
    ShowSlots();
}

void ExternalBuildingsWrapper::ShowSlots() {
    AppModel::UserNotes().UpdateExternalSlots(User().Id, *GameData().ExternalSlotsData);
}

Ref<ExternalBuilding> ExternalBuildingsWrapper::AddBuilding(ExternalBuildingTypeId typeId, int32_t slotId) {
    const auto data = GetBuildingsData(GameData());
    if (!data) return nullptr;
    auto building = New<ExternalBuilding>(typeId, std::optional(slotId), data->NextBuildingId++);
    // A new outpost has level 0, so its construction time is that of level 1, the level it is
    // building towards.
    StartWork(*building, building->Type()->GetLevelInfo(1)->ConstructionMinutes);
    if (!data->Buildings) data->Buildings = List<Ref<ExternalBuilding>>::New();
    data->Buildings.Add(building);
    return building;
}

void ExternalBuildingsWrapper::RemoveBuilding(const Ref<ExternalBuilding>& building) {
    // Leaves the slot in place. Call RemoveSlot() as well to free the place on the map.
    if (const auto data = GetBuildingsData(GameData())) data->Buildings.Remove(building);
}

void ExternalBuildingsWrapper::StartWork(ExternalBuilding& building, double minutes) {
    // Both times derive from the normalization time of the game data instead of the system clock,
    // so the work starts at the moment to which the player's state has been calculated.
    const DateTime now = GameData().NormalizationTime;
    building.ConstructionInfo->ConstructionStartTime = now;
    building.ConstructionInfo->ConstructionFinishTime = Normalizer::NormalizeTime(now.AddMinutes(minutes));
}

void ExternalBuildingsWrapper::UndoHide(const ExternalBuildingUndoState& undoState) {
    AddSlot(undoState.Slot, undoState.IsAdditionalSlot);
    // Writes the copy back into the existing object instead of replacing it, so that the list of
    // outposts and other holders of the reference see the restored state.
    UpdatableUtils::CopyMembers(*undoState.Building, *undoState.Before);
}

List<Ref<ExternalBuildingUndoState>> ExternalBuildingsWrapper::GetUndoStatesForActiveBuildings() const {
    int32_t additional = GetOccupiedItemAdditionalSlotsCount();
    return GetAllBuiltBuildings().Select([&](const auto& building) {
        // Nothing records which slots are additional, so the first outposts are marked as such
        // until the count is used up. With 2 occupied additional slots and 5 outposts, the first 2
        // get true. This matches RemoveSlot(), so hiding all and undoing all brings the counter
        // back to 2.
        return New<ExternalBuildingUndoState>(building, GetSlotById(*building->SlotId), additional-- > 0);
    });
}

}
