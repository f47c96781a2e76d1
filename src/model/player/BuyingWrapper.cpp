#include "model/player/BuyingWrapper.h"

#include "base/GetOrCreate.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/RaidWrapper.h"
#include "model/messages/UserInvitationData.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserAccount.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

VANTREL_USER_PART(BuyingWrapper)

/// Returns true if this status normally stays forever, because the object has its highest level or isn't for sale.
/// Update() skips such objects, except with `BuyingCheck::All`.
static bool IsPermanent(BuyableStatus status) {
    return status == BuyableStatus::MaximumLevelReached || status == BuyableStatus::CannotBeBought;
}

/// Returns the price minus the player's resources, or null if the player can pay. Only the positive amounts are
/// missing. An amount is negative if the player has more of this resource than the price requires.
static Ref<Resources> GetMissingResources(const Resources& account, const Ref<Resources>& price) {
    if (!price) return nullptr;
    // The player's gold and topazes can be negative. Such a debt must not prevent purchases that cost only other
    // resources. So compare gold and topazes only if the price contains them: GreaterOrEqualsWithout() ignores the
    // resources whose amount in the mask is 0.
    Resources mask(1, 1, 1, 1, 1, 1, 1, 1, 1);
    mask.GoldMoney = price->GoldMoney;
    mask.Topazes = price->Topazes;
    return account.GreaterOrEqualsWithout(*price, mask) ? nullptr : price->Subtract(account);
}

/// Returns the required buildings and technologies that the player doesn't own, or null if none are missing.
static List<Ref<const RequiredObject>> GetMissingObjects(const ShopWrapper& shop,
                                                         const List<Ref<const RequiredObject>>& required) {
    if (required.IsNullOrEmpty()) return nullptr;
    const auto missing = required.Where([&](const auto& object) { return !shop.HasRequiredObject(*object); });
    return missing.IsNullOrEmpty() ? nullptr : missing;
}

/// Returns true if the configuration has been loaded. This happens at sign-in, and nothing can be bought before.
static bool IsConfigured() {
    const auto configuration = StaticData::Current();
    return configuration && configuration->SceneObjectTypes && Features();
}

void BuyingWrapper::UpdateOnFullUserRefresh() {
    Update(BuyingCheck::All);
    InitAvailableBuildings();
}

/// Updates the objects for sale (`_buyingObjects`), the player's buildings and technologies, and outposts
/// (`ExternalBuilding`).
void BuyingWrapper::Update(BuyingCheck check) {
    if (!GameData().Account || !GameData().ConstructionData || !IsConfigured()) return;
    CreateBuyingObjects();

    // Count the work in progress only once. AreAllWorkersBusy() needs these numbers for each object.
    const auto& technologies = Owner().Technologies();
    const auto inProgress = technologies.TechnologiesInProgress();
    _upgradingTechnologiesCount = inProgress.Count(&SceneObject::IsBuilt);
    _researchingTechnologiesCount = inProgress.Count() - _upgradingTechnologiesCount;
    _technologyFinishTimes = technologies.GetTechnologyFinishTimes();
    _buildingsInProgress = Owner().Sector().GetBuildingsInProgress();

    for (const auto& object : _buyingObjects) UpdateBuyable(*object.Value, check);
    for (const auto& building : Owner().Sector().Buildings()) UpdateBuyable(*building, check);
    for (const auto& technology : technologies.Get()) UpdateBuyable(*technology, check);

    if (!Features()->ExternalSlots->Enabled) return;
    for (const auto& building : _buyingExternalBuildings) UpdateBuyable(building.Value, check);
    for (const auto& building : Owner().ExternalBuildings().GetAllBuildings()) UpdateBuyable(building, check);
}

/// Creates the objects that are shown for sale: one for each type in the configuration. Only the first call does this.
void BuyingWrapper::CreateBuyingObjects() {
    if (_hasBuyingObjects) return;
    _hasBuyingObjects = true;
    const auto configuration = StaticData::Current();
    for (const auto& type : configuration->SceneObjectTypes) GetBuyingObject(type);
    if (Features()->ExternalSlots->Enabled && configuration->ExternalSlotsData)
        for (const auto& type : configuration->ExternalSlotsData->BuildingTypes)
            GetBuyingExternalBuilding(static_cast<int32_t>(type->TypeId));
}

/// The player doesn't own the object yet, so it has level 0.
Ref<SceneObject> BuyingWrapper::GetBuyingObject(const Ref<const SceneObjectType>& type) const {
    if (!type) return nullptr;
    if (const auto object = _buyingObjects.GetValueOrDefault(type->Id)) return object;
    Ref<SceneObject> object;
    if (type->IsBuilding())
        object = SceneObjectFactory::MakeBuyingBuilding(type);
    else if (type->IsTroop())
        object = SceneObjectFactory::MakeBuyingTroops(type, /*count=*/0, /*additionalQueueIndex=*/{});
    else if (type->IsTechnology())
        object = SceneObjectFactory::MakeBuyingTechnology(type);
    if (object) _buyingObjects.Add(type->Id, object);
    return object;
}

Ref<ExternalBuilding> BuyingWrapper::GetBuyingExternalBuilding(int32_t typeId) const {
    auto& building = _buyingExternalBuildings.GetOrAdd(typeId);
    const std::optional<int32_t> noSlot;
    constexpr int32_t NotOwnedId = -1;
    if (!building) building = New<ExternalBuilding>(static_cast<ExternalBuildingTypeId>(typeId), noSlot, NotOwnedId);
    return building;
}

/// Computes what the player lacks to buy the next level of this object for the normal price. With
/// `BuyingCheck::Resources`, keeps the missing buildings and technologies of the last call.
void BuyingWrapper::UpdateMissing(const SceneObject& object, BuyingCheck check) const {
    const auto& shop = Owner().Shop();
    const auto type = object.Type();
    const bool isSold = type && type->SaleableInfo;
    auto& buyable = object.Buyable();
    if (check != BuyingCheck::Resources)
        buyable.MissingObjects = isSold ? GetMissingObjects(shop, object.RequiredObjects()) : nullptr;
    buyable.MissingConstructionBlocks = 0;
    buyable.MissingResources = nullptr;
    if (!isSold) return;
    const int32_t nextLevel = object.Level() + 1;
    // The logistics centre costs construction blocks. The game counts them in `InvitationData`, not in `Resources`.
    const int32_t ownedBlocks = GameData().InvitationData ? GameData().InvitationData->ConstructionBlockCount : 0;
    const int32_t requiredBlocks = ShopWrapper::GetConstructionBlockPrice(*type, nextLevel);
    buyable.MissingConstructionBlocks = std::max(0, requiredBlocks - ownedBlocks);
    buyable.MissingResources =
        GetMissingResources(*Owner().Resources().Raw(), shop.GetPriceWithDiscount(*type, nextLevel));
}

/// Computes whether the player can buy the next level of this object. The player can pay the normal price and wait
/// until the work is finished, or pay gold and get the level at once. Each of the two purchases has its own status.
void BuyingWrapper::UpdateBuyable(const SceneObject& object, BuyingCheck check) const {
    auto& buyable = object.Buyable();
    // To save time, skip objects that have their highest level or aren't for sale.
    if (check != BuyingCheck::All && IsPermanent(buyable.Status)) return;

    UpdateMissing(object, check);
    const auto newStatus = GetBuyStatus(object, /*instantBuy=*/false);

    auto instantStatus = BuyableStatus::CannotBeBought;
    buyable.MissingResourceForInstantBuying = nullptr;
    if (IsInstantUpgradeAvailable(object)) {
        buyable.MissingResourceForInstantBuying = GetMissingResources(
            *Owner().Resources().Raw(), Owner().Shop().GetInstantPrice(*object.Type(), object.Level() + 1));
        instantStatus = GetBuyStatus(object, /*instantBuy=*/true);
    }
    if (newStatus == buyable.Status && instantStatus == buyable.StatusForInstantBuying) return;
    buyable.Status = newStatus;
    buyable.StatusForInstantBuying = instantStatus;
    buyable.OnChanged.Enqueue();
    if (object.IsBuilding() && object.Level() > 0) OnUpgradesChanged.Enqueue();
}

/// Returns the first reason why the player can't buy the next level of this object, or `CanBeBought` if there is none.
/// If there are several reasons, the one that takes longest to change comes first. For example, "the player's level is
/// too low" comes before "all workers are busy". `instantBuy` is true if the player pays gold to get the level at once.
BuyableStatus BuyingWrapper::GetBuyStatus(const SceneObject& object, bool instantBuy) const {
    const auto type = object.Type();
    const int32_t nextLevel = object.Level() + 1;
    const bool isNew = nextLevel == 1;
    if (!type || !type->SaleableInfo) return BuyableStatus::CannotBeBought;
    // A `Limit` of 0 means that new objects of this type aren't for sale. The player can still upgrade existing ones.
    if (isNew && type->SaleableInfo->Limit == 0) return BuyableStatus::CannotBeBought;
    const auto nextLevelInfo = type->SaleableInfo->GetLevelInfo(nextLevel);
    if (!nextLevelInfo) return BuyableStatus::MaximumLevelReached;
    if (!HasRequiredUserLevel(object, *nextLevelInfo)) return BuyableStatus::LowUserLevel;
    if (isNew)
        if (const auto limitStatus = GetLimitStatus(object); limitStatus != BuyableStatus::CanBeBought)
            return limitStatus;

    const auto& buyable = object.Buyable();
    if (buyable.MissingObjects) return BuyableStatus::RequiredObjectsMissing;
    // An instant purchase needs no worker.
    if (!instantBuy && AreAllWorkersBusy(object)) return BuyableStatus::ObjectsOfSameGroupInProgress;
    const auto& missingResources = instantBuy ? buyable.MissingResourceForInstantBuying : buyable.MissingResources;
    return missingResources || buyable.MissingConstructionBlocks != 0 ? BuyableStatus::NotEnoughResources
                                                                      : BuyableStatus::CanBeBought;
}

/// Returns true if the player's level is high enough for the next level of this object. Some objects also require that
/// the player has won a raid of a certain level. For some buildings, the required level also depends on their place in
/// the base (`SlotId`).
bool BuyingWrapper::HasRequiredUserLevel(const SceneObject& object, const SaleableLevelInfo& nextLevelInfo) const {
    const int32_t userLevel = GameData().Account->Level;
    if (nextLevelInfo.RequiredUserLevel && userLevel < *nextLevelInfo.RequiredUserLevel) return false;
    const auto& requiredRaidLevel = nextLevelInfo.RequiredRaidLocationMaxWonLevel;
    if (requiredRaidLevel && Owner().Raids().MaxWonLevel() < *requiredRaidLevel) return false;

    const auto type = object.Type();
    if (!type->IsBuilding() || !object.GraphicsInfo) return true;
    const auto buildingLevelInfo = type->BuildingInfo->GetLevelInfo(object.Level() + 1);
    if (!buildingLevelInfo || !buildingLevelInfo->RequirementsBySlot) return true;
    const auto requirements = buildingLevelInfo->RequirementsBySlot.GetValueOrDefault(object.GraphicsInfo->SlotId);
    return !requirements || userLevel >= requirements->UserLevel;
}

/// Checks if the player can get one more object of this type. Returns `CanBeBought`, or the reason why not. A player
/// can own each technology only once, and a limited number of buildings of each type. Some types also require that all
/// existing buildings of the type have their highest level.
BuyableStatus BuyingWrapper::GetLimitStatus(const SceneObject& newObject) const {
    const auto type = newObject.Type();
    if (newObject.IsTechnology() && Owner().Technologies().HasActiveTechnology(type->Id))
        return BuyableStatus::ObjectsLimitReached;
    if (!newObject.IsBuilding()) return BuyableStatus::CanBeBought;

    const auto ownedBuildings = Owner().Sector().GetBuildingsListByType(type->Id);
    const auto canBeUpgraded = [](const auto& building) { return building->Level() < building->MaxLevel(); };
    if (type->SaleableInfo->RequiresAllExistingMaxLevel && ownedBuildings && ownedBuildings.Any(canBeUpgraded))
        return BuyableStatus::ExistingObjectsOfSameTypeShouldHaveMaxLevel;
    const int32_t ownedCount = ownedBuildings ? ownedBuildings.Count() : 0;
    return ownedCount >= type->SaleableInfo->Limit ? BuyableStatus::ObjectsLimitReached : BuyableStatus::CanBeBought;
}

/// Returns true if the player can't start this construction or research now, because all workers or researchers are
/// busy.
bool BuyingWrapper::AreAllWorkersBusy(const SceneObject& object) const {
    const auto& construction = *GameData().ConstructionData;
    if (object.IsTechnology()) {
        if (!Features()->Technology->TechnologyDoubleQueueEnabled) return ResearchersAreBusy(object);
        // `TechnologyDoubleQueueEnabled` allows one upgrade and one new research at a time. So count only the upgrades
        // for an upgrade, and only the new research for a new technology.
        return (object.Level() > 0 ? _upgradingTechnologiesCount : _researchingTechnologiesCount) > 0;
    }
    // Troops, walls, decorations and the extractor rig need no worker.
    if (!object.Type()->IsBuilding() || !object.Type()->BuildingInfo->IsFunctional() ||
        object.TypeId == BuildingTypeId::BuildingIdExtractorRig)
        return false;
    const auto& graphics = object.Type()->GraphicsInfo;
    if (graphics && graphics->Layer == SceneLayer::Future) {
        // Only upgraded workers can build in the city of the future. So they are all busy if at least as many buildings
        // are in progress there. A player without this city has no upgraded workers. Then return false, because
        // "all workers are busy" would be the wrong reason.
        const int32_t buildingsInProgress = _buildingsInProgress.Count([](const auto& building) {
            return building->GraphicsInfo && building->GraphicsInfo->Layer == SceneLayer::Future;
        });
        return buildingsInProgress > 0 && buildingsInProgress >= construction.UpgradedConstructionWorkersCount;
    }
    const auto& additionalWorkers = construction.AdditionalWorkersExpireDateTimes;
    return _buildingsInProgress.Count() >=
           construction.ConstructionWorkersCount + (additionalWorkers ? additionalWorkers.Count() : 0);
}

/// Returns true if no researcher can start this research now. Temporary researchers leave after some time, so they can
/// only do a research that is finished before they leave.
bool BuyingWrapper::ResearchersAreBusy(const SceneObject& technology) const {
    const auto& construction = *GameData().ConstructionData;
    const auto& expireTimes = construction.AdditionalResearchersExpireDateTimes;
    const int32_t additionalCount = expireTimes ? expireTimes.Count() : 0;
    const int32_t regularCount = construction.RegularResearchersCount;
    if (_technologyFinishTimes.Count() < regularCount) return false;
    if (_technologyFinishTimes.Count() >= regularCount + additionalCount) return true;
    // If this setting is off, temporary workers can start work that ends after they leave. The name speaks only of
    // construction workers, but the game uses the setting for researchers too.
    if (!Features()->Shop->ConstructionWorkerTimeValidationEnabled) return false;

    const int64_t researchTicks = construction.GetConstructionTicks(*technology.Type(), technology.Level());
    auto finishTimes = _technologyFinishTimes.ToList();
    finishTimes.Add(GameData().NormalizationTime + TimeSpan(researchTicks));
    // Find out if all research, including the new one, can be divided so that no temporary researcher leaves too early.
    // Regular researchers never leave, so they take the research that ends last. The temporary researchers take the
    // rest: the one who leaves last takes the research that ends last, and so on.
    const auto latestFirst = [](const List<DateTime>& times) {
        return times.OrderByDescending([](DateTime time) { return time; });
    };
    finishTimes = latestFirst(finishTimes).Skip(regularCount);
    const auto leavingTimes = latestFirst(expireTimes);
    for (int32_t i = 0; i < finishTimes.Count(); ++i)
        if (finishTimes[i] > leavingTimes[i]) return true;
    return false;
}

bool BuyingWrapper::IsSoldAtOnce(const SceneObject& object) {
    const auto features = Features();
    if (object.IsBuilding()) return features->InstantBuyingEnabled;
    if (object.IsTechnology()) return features->InstantTechBuyingEnabled;
    return object.IsTroops() && features->InstantTroopsBuyingEnabled;
}

bool BuyingWrapper::IsInstantUpgradeAvailable(const SceneObject& object) {
    if ((!object.IsBuilding() && !object.IsTechnology()) || !IsSoldAtOnce(object)) return false;
    if (object.TypeId == BuildingTypeId::BuildingIdExtractorRig && !Features()->AllowExtractorRigBoost) return false;
    const auto next = object.SaleableInfo();
    // If the upgrade takes no time, the player can't shorten it by paying.
    return next && next->ConstructionSeconds != 0;
}

bool BuyingWrapper::IsInstantUpgradeAvailable(const ExternalBuilding& building) {
    const bool isRobot =
        building.TypeId == ExternalBuildingTypeId::TowerWeak || building.TypeId == ExternalBuildingTypeId::TowerStrong;
    return !(isRobot && building.IsBroken);
}

/// Computes what the player lacks for the next level of an outpost (`ExternalBuilding`), and whether it can be bought
/// now.
void BuyingWrapper::UpdateBuyable(const Ref<ExternalBuilding>& building, BuyingCheck check) const {
    auto& buyable = building->Buyable();
    // To save time, skip outposts that have their highest level.
    if (check != BuyingCheck::All && IsPermanent(buyable.Status)) return;

    const auto& buildings = Owner().ExternalBuildings();
    const auto type = building->Type();
    const auto nextLevelInfo = type ? type->GetLevelInfo(building->ConstructionInfo->Level + 1) : nullptr;
    if (check != BuyingCheck::Resources)
        buyable.MissingObjects = GetMissingObjects(Owner().Shop(), building->RequiredObjects());
    buyable.MissingResources = nullptr;
    if (nextLevelInfo && nextLevelInfo->Price && !buildings.CanSubtractPrice(*nextLevelInfo->Price)) {
        // An outpost costs screws and resources. Subtract what the player owns. An amount becomes negative if the
        // player has more than the price requires.
        buyable.MissingResources = nextLevelInfo->Price->Clone();
        buyable.MissingResources->Screws -= buildings.GetScrews();
        buyable.MissingResources->Resources->Subtract(*Owner().Resources().Raw());
    }
    const auto getStatus = [&] {
        if (!nextLevelInfo) return BuyableStatus::MaximumLevelReached;
        if (GameData().Account->Level < type->UserLevelRequired) return BuyableStatus::LowUserLevel;
        if (buyable.MissingObjects) return BuyableStatus::RequiredObjectsMissing;
        if (buyable.MissingResources) return BuyableStatus::NotEnoughResources;
        if (buildings.IsConstructionInProgress()) return BuyableStatus::ObjectsOfSameGroupInProgress;
        return BuyableStatus::CanBeBought;
    };
    const auto status = getStatus();
    if (status == buyable.Status) return;
    buyable.Status = status;
    buyable.OnChanged.Enqueue();
}

void BuyingWrapper::InitAvailableBuildings() {
    if (!IsConfigured()) return;
    _availableBuildings.Clear();
    for (const auto& type : StaticData::Current()->SceneObjectTypes) TryAddAvailableBuilding(type);
}

bool BuyingWrapper::IsAvailable(const SceneObjectType& type) const {
    return type.IsBuilding() && type.SaleableInfo &&
           Owner().Sector().GetBuildingsCount(type.Id, 0) < type.SaleableInfo->Limit;
}

bool BuyingWrapper::TryAddAvailableBuilding(const Ref<const SceneObjectType>& type) {
    if (!type || !IsAvailable(*type)) return false;
    auto& group = GetOrCreate(_availableBuildings, type->BuildingInfo->GroupId);
    if (group.Any([&](const auto& each) { return each->Id == type->Id; })) return false;
    group.Add(type);
    return true;
}

bool BuyingWrapper::TryRemoveAvailableBuilding(const Ref<const SceneObjectType>& type) {
    if (!type || !type->IsBuilding() || IsAvailable(*type)) return false;
    auto group = _availableBuildings.GetValueOrDefault(type->BuildingInfo->GroupId);
    return group && group.RemoveAll([&](const auto& each) { return each->Id == type->Id; }) > 0;
}

}
