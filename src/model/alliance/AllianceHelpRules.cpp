// Rules that say who can ask for help, for what, and how often.

#include <algorithm>

#include "base/Exception.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/heroes/UserDragonData.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NEvent.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/SectorResources.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

using RequestType = AllianceHelpRequestTypeId;
using Kind = UpgradableObjectKindId;

bool AllianceHelpWrapper::CheckResponsesGivenLimitReached() const {
    return ResponsesGivenActualDate() == GameData().NormalizationTime.Date() &&
           ResponsesGivenCount() >= StaticData::Current()->AllianceData->AllianceHelpMaxResponsesPerUserPerDayCount;
}

bool AllianceHelpWrapper::CheckAttackRequestsLimitReached() const {
    return GetActualRequestsCreatedCount(RequestType::Attack) >=
           StaticData::Current()->AllianceData->AllianceHelpMaxAttackRequestsPerUserPerDayCount;
}

Ref<const AllianceHelpRequestType> AllianceHelpWrapper::GetRequestType(TypeId typeId) {
    const auto& types = StaticData::Current()->AllianceData->AllianceHelpRequestTypes;
    return types ? types.FirstOrDefault([&](const auto& type) { return type->TypeId == typeId; }) : nullptr;
}

/// If `RequestCountLimitedByWorkers` is set, the limit is the number of workers who can do the work: construct
/// buildings, research technologies or destroy items.
int32_t AllianceHelpWrapper::GetRequestLimit(TypeId typeId) const {
    const auto type = GetRequestType(typeId);
    if (!Features()->AllianceHelp->Enabled || !type) return 0;
    if (Features()->AllianceHelp->RequestCountLimitedByWorkers) {
        const auto& workers = *GameData().ConstructionData;
        // The player can also have additional workers for a limited time. `expireTimes` has one entry for each of them.
        const auto countAdditional = [](const List<DateTime>& expireTimes) {
            return expireTimes ? expireTimes.Count() : 0;
        };
        if (typeId == RequestType::Buildings)
            return workers.ConstructionWorkersCount + countAdditional(workers.AdditionalWorkersExpireDateTimes);
        if (typeId == RequestType::Technologies)
            return workers.RegularResearchersCount + countAdditional(workers.AdditionalResearchersExpireDateTimes);
        // The workers who dismantle items are called destroyers.
        if (typeId == RequestType::InventoryItemDismantling)
            return workers.InventoryDestroyersCount +
                   countAdditional(workers.AdditionalInventoryDestroyerExpireDateTimes);
    }
    return type->MaxSimultaneousRequestsCount;
}

/// Returns true if the player has too many open requests of this type to create another one. Requests of other members
/// to attack this target count too. So the player may be unable to ask for an attack that another member has already
/// asked for.
bool AllianceHelpWrapper::IsLimitReached(TypeId typeId, std::optional<int64_t> targetId) const {
    if (!Features()->AllianceHelp->Enabled || !GetRequestType(typeId)) return true;
    int32_t count = GetUserRequestsCount(typeId);
    // The player can have only one open request for an ability of the dragon. The configured limit doesn't apply to it.
    if (typeId == RequestType::DragonAbility) return count > 0;
    const bool isForLocation = typeId == RequestType::AttackTower || typeId == RequestType::AttackAllianceCity;
    if (targetId && typeId == RequestType::AttackSector) count += GetAttackRequestsCount(*targetId);
    if (targetId && isForLocation) {
        // Requests store the id of a tower or city as a negative number, because a player can have the same positive
        // id. Callers usually pass the positive id, so make it negative here.
        const int64_t storedTargetId = -std::abs(*targetId);
        count += GetAttackRequestsCount(storedTargetId);
    }
    return count >= GetRequestLimit(typeId);
}

bool AllianceHelpWrapper::IsTargetInOwnAlliance(TypeId typeId, std::optional<int64_t> targetId) const {
    if (!targetId) return false;
    const auto& alliance = Owner().Alliance();
    if (typeId == RequestType::AttackSector) return alliance.Membership().HasMember(*targetId);
    if (typeId == RequestType::AttackAllianceCity) return alliance.City().Id() == targetId;
    const auto tower = typeId == RequestType::AttackTower ? AppModel::LocationNotes()[*targetId] : nullptr;
    return tower && tower->OccupantAllianceId == alliance.UserAllianceId();
}

bool AllianceHelpWrapper::HasRequestPermissions(TypeId typeId) const {
    return (typeId != RequestType::AttackTower && typeId != RequestType::AttackAllianceCity) ||
           Owner().Alliance().Permissions().HasPermission(AlliancePermissionType::AttackHelpRequests);
}

bool AllianceHelpWrapper::CanCreateNewRequest(TypeId typeId, std::optional<int64_t> targetId) const {
    return IsEnabled() && !IsTargetInOwnAlliance(typeId, targetId) && !IsLimitReached(typeId, targetId) &&
           HasRequestPermissions(typeId);
}

/// Adds the numbers that the player's consulate and the alliance's city allow at their levels. The consulate counts
/// only if the player's level is higher than `ConsulateActivationUserLevel`.
int32_t AllianceHelpWrapper::GetMaxResponsesCount() const {
    int32_t maxResponses = 0;
    const auto consulate = Owner().Sector().GetBuildingByType(BuildingTypeId::BuildingIdConsulate, /*minLevel=*/1);
    if (consulate && Owner().Experience().Level() > Features()->AllianceHelp->ConsulateActivationUserLevel)
        maxResponses = consulate->GetBuildingLevelInfo()->AllianceHelpMaxMembersAbleToRespond;
    const int32_t cityLevel = Owner().Alliance().City().Level();
    const auto cityLevelInfo =
        cityLevel > 0 ? StaticData::Current()->AllianceCityData->GetCityLevelInfo(cityLevel) : nullptr;
    return cityLevelInfo ? maxResponses + cityLevelInfo->BonusHelpMembers : maxResponses;
}

/// The limit is the amount that the player's storage can hold, or twice this amount for money if
/// `DoubleMoneyLimitEnabled` is set. It is never more than `ResourcesHelpLimit`.
Ref<Resources> AllianceHelpWrapper::GetResourceRequestLimit() const {
    const auto user = AppModel::ReadUser();
    // `excludeLocalStorage` changes only the production, but only `Limit` is needed here.
    const auto sectorResources =
        NEventBase::CalculateSectorResources(user, GameData().NormalizationTime, /*excludeLocalStorage=*/true);
    const auto limit = sectorResources->Limit->Clone();
    if (Features()->AllianceHelp->DoubleMoneyLimitEnabled) limit->Money *= 2;
    return limit->ThresholdMax(*Features()->AllianceHelp->ResourcesHelpLimit);
}

[[noreturn]] static void ThrowInvalid() {
    throw InvalidOperationException("Invalid SceneObject for receiving alliance help");
}

bool AllianceHelpWrapper::WasLevelRequested(int64_t objectId, UpgradableObjectKindId kindId, int32_t level) const {
    const auto lastRequested = FindRequestedUpgradableObject(objectId, kindId);
    return lastRequested && lastRequested->Level == level;
}

/// Returns true if the upgrade to the next level takes time. Otherwise there is nothing to speed up.
static bool TakesTime(const Ref<const SaleableLevelInfo>& nextLevelInfo) {
    return nextLevelInfo->ConstructionSeconds >= 1;
}

/// The player can ask only once for each level. Throws if the building already has the highest level.
bool AllianceHelpWrapper::IsBuildingHelpAvailable(const Ref<SceneObject>& building) const {
    if (!building->IsBuilding() || !building->Type()) ThrowInvalid();
    if (HasActiveRequest(building->Id, RequestType::Buildings, Kind::Building)) return false;
    const auto nextLevelInfo = building->SaleableInfo();  // null at the highest level
    if (!nextLevelInfo && building->IsBuilt()) ThrowInvalid();  // it has the highest level
    // The alliance can't speed up an upgrade that takes no time, or the repair of a broken building.
    if (nextLevelInfo && (!TakesTime(nextLevelInfo) || building->BuildingInfo->Broken)) return false;
    return !WasLevelRequested(building->Id, Kind::Building, building->Level()) &&
           CanCreateNewRequest(RequestType::Buildings, {});
}

/// Returns true if the player can now ask the alliance to speed up the research of this technology. The alliance helps
/// only once with each level. Throws if the object isn't a technology.
bool AllianceHelpWrapper::IsTechHelpAvailable(const Ref<SceneObject>& technology) const {
    if (!technology->IsTechnology() || !technology->Type()) ThrowInvalid();
    if (HasActiveRequest(technology->TypeId, RequestType::Technologies, Kind::Technology)) return false;
    if (technology->IsBuilt() && technology->Level() >= technology->MaxLevel()) return false;
    const auto nextLevelInfo = technology->SaleableInfo();
    if (!nextLevelInfo && technology->IsBuilt()) ThrowInvalid();  // below the highest level, there must be a next one
    if (nextLevelInfo && !TakesTime(nextLevelInfo)) return false;
    return !WasLevelRequested(technology->TypeId, Kind::Technology, technology->Level()) &&
           CanCreateNewRequest(RequestType::Technologies, {});
}

/// Returns true if the player can ask the alliance to speed up the work on this item now. `requestTypeId` says which
/// work this is: the upgrade of the item, or its destruction (`InventoryItemDismantling`).
bool AllianceHelpWrapper::IsInventoryHelpAvailable(const Ref<SceneObject>& item, TypeId requestTypeId) const {
    if (!item->IsInventoryItem() || !item->Type() || !item->ConstructionInfo) ThrowInvalid();
    const bool isBeingDestroyed = item->ConstructionInfo->IsDestruction;
    if (requestTypeId == RequestType::InventoryItemDismantling) {
        // The alliance can only speed up a destruction that is in progress and takes time.
        const bool takesTime =
            isBeingDestroyed && GameData().ConstructionData->GetDestructionTicks(*item, /*fixedSeconds=*/{}) > 0;
        if (!takesTime) return false;
    } else {
        const auto nextLevelInfo = item->SaleableInfo();
        if (isBeingDestroyed || !nextLevelInfo || !TakesTime(nextLevelInfo)) return false;
    }
    return !HasActiveRequest(item->Id, requestTypeId, Kind::InventoryItem) &&
           !WasLevelRequested(item->Id, Kind::InventoryItem, item->Level()) && CanCreateNewRequest(requestTypeId, {});
}

bool AllianceHelpWrapper::IsDragonAbilityHelpAvailable(const Ref<Ability>& ability) const {
    return ability && ability->IsInProgress() &&
           !WasLevelRequested(ability->TypeId, Kind::DragonAbility, ability->Level()) &&
           CanCreateNewRequest(RequestType::DragonAbility, {});
}

}
