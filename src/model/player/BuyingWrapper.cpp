#include "model/player/BuyingWrapper.h"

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

/// Returns true if the status changes so rarely that only a full update checks it.
static bool IsPermanent(BuyableStatus status) {
    return status == BuyableStatus::MaximumLevelReached || status == BuyableStatus::CannotBeBought;
}

/// Returns the resources that the player still needs to pay a price, or null if there are enough. Negative amounts of
/// gold and topazes are ignored if the price doesn't contain them.
static Ref<Resources> GetMissingResources(const Resources& account, const Ref<Resources>& price) {
    if (!price) return nullptr;
    const Resources mask(price->GoldMoney, 1, 1, 1, 1, 1, 1, price->Topazes, 1);
    return account.GreaterOrEqualsWithout(*price, mask) ? nullptr : price->Substract(account);
}

static List<Ref<const RequiredObject>> GetMissingObjects(const ShopWrapperReadOnly& shop,
                                                         const List<Ref<const RequiredObject>>& required) {
    if (required.IsNullOrEmpty()) return nullptr;
    const auto missing = required.Where([&](const auto& object) { return !shop.HasRequiredObject(*object); });
    return missing.IsNullOrEmpty() ? nullptr : missing;
}

/// Nothing can be bought before the configuration has been loaded at sign-in.
static bool IsConfigured() {
    const auto configuration = StaticData::Current();
    return configuration && configuration->SceneObjectTypes && Features();
}

void BuyingWrapper::UpdateOnFullUserRefresh() {
    Update(true, true);
    InitAvailableBuildings();
}

/// Computes for all objects in the shop and in the base if the player can buy them or their next level.
void BuyingWrapper::Update(bool updateMissingObjects, bool updateAll) {
    if (!GameData().Account || !GameData().ConstructionData || !IsConfigured()) return;
    AddAll();

    const auto& technologies = Owner().Technologies();
    const auto inProgress = technologies.TechnologiesInProgress();
    _upgradingTechnologiesCount = inProgress.Count(&SceneObject::IsBuilt);
    _researchingTechnologiesCount = inProgress.Count() - _upgradingTechnologiesCount;
    _technologyFinishTimes = technologies.GetTechnologyFinishTimes();
    _buildingsInProgress = Owner().Sector().GetBuildingsInProgress(true);

    for (const auto& object : _buyingObjects) UpdateBuyable(*object.Value, updateMissingObjects, updateAll);
    for (const auto& building : Owner().Sector().Buildings()) UpdateBuyable(*building, updateMissingObjects, updateAll);
    for (const auto& technology : technologies.Get()) UpdateBuyable(*technology, updateMissingObjects, updateAll);

    if (!Features()->ExternalSlots->Enabled) return;
    for (const auto& building : _buyingExternalBuildings)
        UpdateBuyable(building.Value, updateMissingObjects, updateAll);
    for (const auto& building : Owner().ExternalBuildings().GetAllBuildings())
        UpdateBuyable(building, updateMissingObjects, updateAll);
}

/// Creates the objects for sale once, for all types in the configuration.
void BuyingWrapper::AddAll() {
    if (_addedAll) return;
    _addedAll = true;
    const auto configuration = StaticData::Current();
    for (const auto& type : configuration->SceneObjectTypes) GetBuyingObject(type);
    if (Features()->ExternalSlots->Enabled && configuration->ExternalSlotsData)
        for (const auto& type : configuration->ExternalSlotsData->BuildingTypes)
            GetBuyingExternalBuilding(static_cast<int32_t>(type->TypeId));
}

/// Returns the object that is shown for sale. It isn't in the player's base yet, so it has level 0.
Ref<SceneObject> BuyingWrapper::GetBuyingObject(const Ref<const SceneObjectType>& type) {
    if (!type) return nullptr;
    if (const auto object = _buyingObjects.GetValueOrDefault(type->Id)) return object;
    Ref<SceneObject> object;
    if (type->IsBuilding())
        object = SceneObjectFactory::MakeBuyingBuilding(type);
    else if (type->IsTroop())
        object = SceneObjectFactory::MakeBuyingTroops(type, 0, {});
    else if (type->IsTechnology())
        object = SceneObjectFactory::MakeBuyingTechnology(type);
    if (object) _buyingObjects.Add(type->Id, object);
    return object;
}

Ref<ExternalBuilding> BuyingWrapper::GetBuyingExternalBuilding(int32_t typeId) {
    auto& building = _buyingExternalBuildings.GetOrAdd(typeId);
    if (!building)
        building = New<ExternalBuilding>(static_cast<ExternalBuildingTypeId>(typeId), std::optional<int32_t>(), -1);
    return building;
}

/// Computes what the player lacks for the next level of this object, both for the normal purchase and for the one that
/// is finished at once.
void BuyingWrapper::UpdateBuyable(const SceneObject& object, bool updateMissingObjects, bool updateAll) const {
    auto& buyable = object.Buyable();
    // A permanent status, for example the highest level, doesn't change with the player's resources.
    if (!updateAll && IsPermanent(buyable.Status)) return;

    const auto& shop = Owner().Shop();
    const auto& account = *Owner().Resources().Raw();
    const auto type = object.Type();
    const bool isSold = type && type->SaleableInfo;
    const int32_t nextLevel = object.Level() + 1;
    if (updateMissingObjects)
        buyable.MissingObjects = isSold ? GetMissingObjects(shop, object.RequiredObjects()) : nullptr;
    const int32_t ownedBlocks = GameData().InvitationData ? GameData().InvitationData->ConstructionBlockCount : 0;
    buyable.MissingConstructionBlocks =
        isSold ? std::max(0, ShopWrapperReadOnly::GetConstructionBlockPrice(*type, nextLevel) - ownedBlocks) : 0;
    buyable.MissingResources =
        isSold ? GetMissingResources(account, shop.GetPriceWithDiscount(*type, nextLevel, true)) : nullptr;
    const auto newStatus = GetBuyStatus(object, false);

    auto instantStatus = BuyableStatus::CannotBeBought;
    buyable.MissingResourceForInstantBuying = nullptr;
    if (IsInstantUpgradeAvailable(object)) {
        buyable.MissingResourceForInstantBuying = GetMissingResources(account, shop.GetInstantPrice(*type, nextLevel));
        instantStatus = GetBuyStatus(object, true);
    }
    if (newStatus == buyable.Status && instantStatus == buyable.StatusForInstantBuying) return;
    buyable.Status = newStatus;
    buyable.StatusForInstantBuying = instantStatus;
    buyable.OnChanged.Enqueue();
}

/// Returns the first reason why the player can't buy the next level of this object, or `CanBeBought` if there is none.
/// Reasons that the player can't change soon come first.
BuyableStatus BuyingWrapper::GetBuyStatus(const SceneObject& object, bool instantBuy) const {
    const auto type = object.Type();
    const int32_t nextLevel = object.Level() + 1;
    if (!type || !type->SaleableInfo || (nextLevel == 1 && type->SaleableInfo->Limit == 0))
        return BuyableStatus::CannotBeBought;
    const auto levelInfo = type->SaleableInfo->GetLevelInfo(nextLevel);
    if (!levelInfo) return BuyableStatus::MaximumLevelReached;

    const int32_t userLevel = GameData().Account->Level;
    if (levelInfo->RequiredUserLevel && userLevel < *levelInfo->RequiredUserLevel) return BuyableStatus::LowUserLevel;
    if (levelInfo->RequiredRaidLocationMaxWonLevel &&
        Owner().Raids().MaxWonLevel() < *levelInfo->RequiredRaidLocationMaxWonLevel)
        return BuyableStatus::LowUserLevel;
    if (type->IsBuilding() && object.GraphicsInfo) {
        const auto buildingLevelInfo = type->BuildingInfo->GetLevelInfo(nextLevel);
        const auto requirements =
            buildingLevelInfo && buildingLevelInfo->RequirementsBySlot
                ? buildingLevelInfo->RequirementsBySlot.GetValueOrDefault(object.GraphicsInfo->SlotId)
                : nullptr;
        if (requirements && userLevel < requirements->UserLevel) return BuyableStatus::LowUserLevel;
    }
    if (nextLevel == 1) {
        if (object.IsTechnology() && Owner().Technologies().HasActiveTechnology(type->Id, 1))
            return BuyableStatus::ObjectsLimitReached;
        if (object.IsBuilding()) {
            const auto ownedBuildings = Owner().Sector().GetBuildingsListByType(type->Id);
            const auto canGrow = [](const auto& building) { return building->Level() < building->MaxLevel(); };
            if (type->SaleableInfo->RequiresAllExistingMaxLevel && ownedBuildings && ownedBuildings.Any(canGrow))
                return BuyableStatus::ExistingObjectsOfSameTypeShouldHaveMaxLevel;
            if ((ownedBuildings ? ownedBuildings.Count() : 0) >= type->SaleableInfo->Limit)
                return BuyableStatus::ObjectsLimitReached;
        }
    }

    const auto& buyable = object.Buyable();
    if (buyable.MissingObjects) return BuyableStatus::RequiredObjectsMissing;
    if (!instantBuy && ObjectOfSameGroupInProgress(object)) return BuyableStatus::ObjectsOfSameGroupInProgress;
    const auto& missingResources = instantBuy ? buyable.MissingResourceForInstantBuying : buyable.MissingResources;
    return missingResources || buyable.MissingConstructionBlocks != 0 ? BuyableStatus::NotEnoughResources
                                                                      : BuyableStatus::CanBeBought;
}

/// Returns true if the player has to wait, because all workers or researchers are busy.
bool BuyingWrapper::ObjectOfSameGroupInProgress(const SceneObject& object) const {
    const auto& construction = *GameData().ConstructionData;
    if (object.IsTechnology()) {
        if (!Features()->Technology->TechnologyDoubleQueueEnabled) return ResearchersAreBusy(object);
        return (object.Level() > 0 ? _upgradingTechnologiesCount : _researchingTechnologiesCount) > 0;
    }
    if (!object.Type()->IsBuilding() || !object.Type()->BuildingInfo->IsFunctional() ||
        object.TypeId == BuildingTypeId::BuildingIdExtractorRig)
        return false;
    const auto& graphics = object.Type()->GraphicsInfo;
    if (graphics && graphics->Layer == SceneLayer::Future) {
        const int32_t buildingsInProgress = _buildingsInProgress.Count([](const auto& building) {
            return building->GraphicsInfo && building->GraphicsInfo->Layer == SceneLayer::Future;
        });
        return buildingsInProgress > 0 && buildingsInProgress >= construction.UpgradedConstructionWorkersCount;
    }
    const auto& additionalWorkers = construction.AdditionalWorkersExpireDateTimes;
    return _buildingsInProgress.Count() >=
           construction.ConstructionWorkersCount + (additionalWorkers ? additionalWorkers.Count() : 0);
}

/// Returns true if no researcher can start this research now. Temporary researchers leave after some time. One of them
/// can only take a research that is finished before.
bool BuyingWrapper::ResearchersAreBusy(const SceneObject& technology) const {
    const auto& construction = *GameData().ConstructionData;
    const auto& expireTimes = construction.AdditionalResearchersExpireDateTimes;
    const int32_t additionalCount = expireTimes ? expireTimes.Count() : 0;
    const int32_t regularCount = construction.RegularResearchersCount;
    if (_technologyFinishTimes.Count() < regularCount) return false;
    if (_technologyFinishTimes.Count() >= regularCount + additionalCount) return true;
    if (!Features()->Shop->ConstructionWorkerTimeValidationEnabled) return false;

    // Regular researchers take the longest research. Each temporary researcher must stay until one of the remaining
    // technologies is finished.
    auto finishTimes = _technologyFinishTimes.ToList();
    finishTimes.Add(GameData().NormalizationTime +
                    TimeSpan(construction.GetConstructionTicks(*technology.Type(), technology.Level(), 1, false)));
    finishTimes = finishTimes.OrderByDescending([](DateTime finish) { return finish; }).Skip(regularCount);
    for (int32_t i = 0; i < finishTimes.Count(); ++i)
        if (finishTimes[i] > expireTimes[additionalCount - 1 - i]) return true;
    return false;
}

bool BuyingWrapper::IsSoldAtOnce(const SceneObject& object) {
    const auto features = Features();
    return object.IsBuilding()     ? features->InstantBuyingEnabled
           : object.IsTechnology() ? features->InstantTechBuyingEnabled
                                   : object.IsTroops() && features->InstantTroopsBuyingEnabled;
}

bool BuyingWrapper::IsInstantUpgradeAvailable(const SceneObject& object) {
    if ((!object.IsBuilding() && !object.IsTechnology()) || !IsSoldAtOnce(object)) return false;
    if (object.TypeId == BuildingTypeId::BuildingIdExtractorRig && !Features()->AllowExtractorRigBoost) return false;
    const auto next = object.SaleableInfo();
    return next && next->ConstructionSeconds != 0;
}

bool BuyingWrapper::IsInstantUpgradeAvailable(const ExternalBuilding& building) {
    const bool isRobot =
        building.TypeId == ExternalBuildingTypeId::TowerWeak || building.TypeId == ExternalBuildingTypeId::TowerStrong;
    return !(isRobot && building.IsBroken);
}

/// Computes what the player lacks for the next level of an outpost.
void BuyingWrapper::UpdateBuyable(const Ref<ExternalBuilding>& building, bool updateMissingObjects,
                                  bool updateAll) const {
    auto& buyable = building->Buyable();
    if (!updateAll && IsPermanent(buyable.Status)) return;

    const auto& buildings = Owner().ExternalBuildings();
    const auto type = building->Type();
    const auto nextLevelInfo = type ? type->GetLevelInfo(building->ConstructionInfo->Level + 1) : nullptr;
    if (updateMissingObjects) buyable.MissingObjects = GetMissingObjects(Owner().Shop(), building->RequiredObjects());
    buyable.MissingResources = nullptr;
    if (nextLevelInfo && nextLevelInfo->Price && !buildings.CanSubstractPrice(*nextLevelInfo->Price)) {
        buyable.MissingResources = nextLevelInfo->Price->Clone();
        buyable.MissingResources->Screws -= buildings.GetScrews();
        buyable.MissingResources->Resources->Substract(*Owner().Resources().Raw());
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

/// Adds a type to the buildings that the player can still build. Returns false if this changes nothing.
bool BuyingWrapper::TryAddAvailableBuilding(const Ref<const SceneObjectType>& type) {
    if (!type || !IsAvailable(*type)) return false;
    auto& group = _availableBuildings.GetOrAdd(type->BuildingInfo->GroupId);
    if (!group) group = List<Ref<const SceneObjectType>>::New();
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
