#include <algorithm>

#include "core/LogManager.h"
#include "model/commands/RequestField.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/ClickedBuildingInfo.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

static constinit Logger Log("SectorWrapper");

static constexpr double ClickerMinResourcesAmount = 5;
static constexpr TimeSpan ClickerCollectDelay = TimeSpan(5 * TimeSpan::TicksPerMinute);

/// Returns true if the building was emptied so recently that the server would refuse another collection.
static bool WasJustCollected(const SceneObject& building, DateTime now) {
    const auto& last = building.BuildingInfo->LastTimeCollected;
    return last && now - *last <= TimeSpan::FromMinutes(Features()->LocalStorage->MinimumCollectionIntervalMinutes);
}

/// Two waiting times must be over. The first one begins when the player clicks the building, and lasts
/// `ClickerCollectDelay`. The second one begins when this click is sent to the server, because the server also requires
/// a minimum interval. WasJustCollected() checks the second one.
bool SectorWrapper::CanClickResourceBuilding(const SceneObject& building) const {
    const auto storage = building.BuildingInfo ? building.BuildingInfo->LocalStorage : nullptr;
    const bool hasEnough = storage && storage->GetAny() >= ClickerMinResourcesAmount;
    if (!hasEnough) return false;
    const DateTime now = GameData().NormalizationTime;
    const auto* lastClickTime = _lastClickedBuildingsTime.Find(building.Id);
    const bool canBeClickedAgain = !lastClickTime || *lastClickTime + ClickerCollectDelay < now;
    return canBeClickedAgain && !WasJustCollected(building, now);
}

/// Each click gets an id, so that the server counts the click only once, even if the client sends it twice.
Ref<Resources> SectorWrapper::TryClickResourceBuilding(const Ref<SceneObject>& building) {
    const auto collected = CanClickResourceBuilding(*building) ? EmptyLocalStorage(*building) : nullptr;
    if (!collected) return nullptr;
    // The id in the player's state is the last one that the server has received. The client may have used higher ids
    // since.
    _lastClickId = std::max(_lastClickId, GameData().Sector->LastResourceBuildingClickId) + 1;
    RememberClick(building, _lastClickId, *collected);
    _lastClickedBuildingsTime.Set(building->Id, GameData().NormalizationTime);
    return collected;
}

/// Moves resources from the building to the player. What doesn't fit into the player's storage stays in the building.
/// Returns the moved resources, or null if nothing was moved.
Ref<Resources> SectorWrapper::EmptyLocalStorage(const SceneObject& building) {
    const auto storage = building.BuildingInfo ? building.BuildingInfo->LocalStorage : nullptr;
    if (!storage) return nullptr;
    auto& account = Owner().Resources();
    const auto freeSpace = Resources::Subtract(*account.ResourcesLimit, *account.Raw());
    auto collected = storage->Clone()->ThresholdMax(*freeSpace)->ThresholdMin(*Resources::Empty());
    if (collected->IsEmpty()) return nullptr;
    storage->Subtract(*collected);
    account.Add(*collected);
    return collected;
}

/// Remembers the click for the next request to the server. If an earlier click on this building wasn't sent yet, both
/// are combined, because a request contains each building only once. The combined click keeps the earlier id.
void SectorWrapper::RememberClick(const Ref<SceneObject>& building, int64_t clickId, const Resources& resources) {
    auto click =
        _clickedBuildings.FirstOrDefault([&](const auto& each) { return each->BuildingId == building->Id; });
    if (click) {
        click->ClickId = std::min(*click->ClickId, clickId);
        click->CollectedResources->Add(resources);
        return;
    }
    click = New<ClickedBuildingInfo>();
    click->ClickId = clickId;
    click->BuildingId = building->Id;
    click->CollectedResources = resources.Clone();
    click->Building = building;
    _clickedBuildings.Add(click);
}

/// If one click must wait, the others wait too. The server ignores a click if it has already received a click with a
/// higher id, so the clicks must arrive in the order of their ids.
List<Ref<ClickedBuildingInfo>> SectorWrapper::PurgeClickedBuildings() {
    if (_clickedBuildings.IsNullOrEmpty()) return nullptr;
    const DateTime now = GameData().NormalizationTime;
    const bool mustWait =
        _clickedBuildings.Any([&](const auto& click) { return WasJustCollected(*click->Building, now); });
    if (mustWait) {
        Log.Warn("PurgeClickedBuildings: ClickedBuilding wasn't added: interval <= minInterval");
        return nullptr;
    }
    // `CollectedBefore` keeps the old time, so that UndoPurgeClickedBuildings() can restore it.
    for (const auto& click : _clickedBuildings)
        click->CollectedBefore = std::exchange(click->Building->BuildingInfo->LastTimeCollected, now);
    const auto clicksToSend = std::exchange(_clickedBuildings, List<Ref<ClickedBuildingInfo>>::New());
    return clicksToSend.OrderBy([](const auto& click) { return *click->ClickId; });
}

/// Clicks on buildings that no longer exist are forgotten.
void SectorWrapper::UndoPurgeClickedBuildings(const List<Ref<ClickedBuildingInfo>>& clicks) {
    for (const auto& click : clicks) {
        const auto building = GetBuilding(click->BuildingId);
        if (building) building->BuildingInfo->LastTimeCollected = click->CollectedBefore;
        if (building && click->CollectedResources)
            RememberClick(building, *click->ClickId, *click->CollectedResources);
        else
            ForgetClick(*click);
    }
}

void SectorWrapper::RepeatClickedBuildings(const List<Ref<ClickedBuildingInfo>>& clicks) {
    for (const auto& click : clicks) {
        // The server has received this click, so the new state already contains its result.
        if (*click->ClickId <= GameData().Sector->LastResourceBuildingClickId) continue;
        const auto building = GetBuilding(click->BuildingId);
        const auto collected = building ? EmptyLocalStorage(*building) : nullptr;
        if (collected)
            RememberClick(building, *click->ClickId, *collected);
        else
            ForgetClick(*click);
    }
}

/// Ends the waiting time after this click, so that the player can click the building again at once.
void SectorWrapper::ForgetClick(const ClickedBuildingInfo& click) {
    _lastClickedBuildingsTime.Remove(click.BuildingId);
}

void SectorWrapper::ApplyClickedBuildings() {
    // Forget the clicks that the server has received, even if its answer was lost.
    _clickedBuildings.RemoveAll([lastReceivedId = GameData().Sector->LastResourceBuildingClickId](const auto& click) {
        return *click->ClickId <= lastReceivedId;
    });
    for (const auto& click : _clickedBuildings) {
        const auto building = GetBuilding(click->BuildingId);
        const auto storage = building && building->BuildingInfo ? building->BuildingInfo->LocalStorage : nullptr;
        if (!storage) continue;
        storage->Subtract(*click->CollectedResources);
        Owner().Resources().Add(*click->CollectedResources);
    }
}

VANTREL_REQUEST_FIELD(ClickedResourceBuildingIds,
    .Purge = [](UserEditGuard& user) { return user.Sector().PurgeClickedBuildings(); },
    .Undo = [](UserEditGuard& user, const List<Ref<ClickedBuildingInfo>>& clicks) {
        user.Sector().UndoPurgeClickedBuildings(clicks);
    },
    .UndoOnNewState = [](UserEditGuard& user, const List<Ref<ClickedBuildingInfo>>& clicks) {
        user.Sector().RepeatClickedBuildings(clicks);
    },
    .Apply = [](UserEditGuard& user) { user.Sector().ApplyClickedBuildings(); })

}
