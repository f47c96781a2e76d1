// Events of the player's outposts that happen without an action of the player.

#include <algorithm>

#include "base/Clone.h"
#include "base/Number.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingNotifications.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/Normalizer.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPrize.h"
#include "model/player/UserWrapper.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestCompletion.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

static Ref<const ExternalBuildingPrizeBonus> GetCurrentBonus(const ExternalBuilding& building) {
    const auto level = building.LevelInfo();
    return level ? level->PrizeBonus : nullptr;
}

namespace {

/// The construction, upgrade, repair or deployment of an outpost is finished.
class NEventExternalBuildingFinished : public NEventOf<ExternalBuilding> {
public:
    using NEventOf::NEventOf;

protected:
    /// Called when the work on an outpost is finished. Makes the outpost ready and notifies the player. After a
    /// construction or upgrade, raises the outpost's level and counts this for quests and tournaments.
    void PostProcess(UserEditGuard& user, DateTime) override {
        auto& building = *Subject;
        auto& notifications = user.Notifications();
        const int32_t oldLevel = building.ConstructionInfo->Level;
        // A construction or an upgrade raises the level. A repair and the placement of a stored outpost don't.
        const bool isConstruction = !building.IsBroken && !building.IsDeploying;
        if (isConstruction) ++building.ConstructionInfo->Level;
        if (building.IsBroken) {
            building.IsBroken = false;
            notifications.Enqueue(New<ExternalBuildingRepairedNotification>(Subject));
        }
        if (building.IsDeploying) {
            building.IsDeploying = false;
            notifications.Enqueue(New<ExternalBuildingDeployedNotification>(Subject));
        }
        if (isConstruction) user.GlobalEvents().ExternalBuildingFinished(building);
        building.ConstructionInfo->Finish();
        user.ExternalBuildings().OnChanged.Enqueue();
        // Only one outpost can be under construction at a time. A paused construction may have waited for this moment.
        user.ExternalBuildings().TryStartPausedConstruction();
        user.ExternalBuildings().UpdateBonuses(building);
        // Some quests require outposts on the map. So not only a new level can complete a quest, but also the placement
        // of a stored outpost.
        QuestCompletionByExternalBuilding::TryComplete(user, static_cast<int32_t>(building.TypeId),
                                                       building.ConstructionInfo->Level);
        if (isConstruction)
            notifications.Enqueue(New<ExternalBuildingCompletedNotification>(Subject, /*upgraded=*/oldLevel > 0));
    }
};

/// An outpost has finished a production cycle.
class NEventExternalBuildingPrizeFinished : public NEventOf<ExternalBuilding> {
public:
    using NEventOf::NEventOf;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override {
        user.ExternalBuildings().ProduceBonus(*Subject);
        user.ExternalBuildings().UpdateBonuses(*Subject);
        user.ExternalBuildings().OnChanged.Enqueue();
    }
};

std::optional<DateTime> GetCycleEnd(const ExternalBuilding& building) {
    const auto cycle =
        building.ConstructionInfo && building.ConstructionInfo->Level > 0 ? building.BonusConstructionInfo() : nullptr;
    return cycle ? cycle->FinishTime : std::nullopt;
}

}

/// Returns the next event of the player's outposts that happens at `time` or earlier, or null if there is none. The
/// event is the end of the work on an outpost, or the end of a production cycle.
Ref<INEvent> EventSources::ExternalSlots(UserEditGuard& user, DateTime time) {
    if (!Features()->ExternalSlots->BuildingsEnabled()) return nullptr;
    const auto buildings = user.ExternalBuildings().GetAllBuildings();
    // Return the earlier one of the next two events, because events must be processed in the order of time.
    // FindNextDueAndTime() changes its last argument to the time of the event.
    DateTime workEnd = time, cycleEnd = time;
    const auto finishedBuilding =
        FindNextDueAndTime(user, buildings, &ConstructionObjInfo::FinishTimeOf<ExternalBuilding>, workEnd);
    const auto producer = FindNextDueAndTime(user, buildings, &GetCycleEnd, cycleEnd);
    if (finishedBuilding && (!producer || workEnd <= cycleEnd))
        return New<NEventExternalBuildingFinished>(finishedBuilding, workEnd);
    return producer ? New<NEventExternalBuildingPrizeFinished>(producer, cycleEnd) : nullptr;
}

void ExternalBuildingsWrapper::HideBuilding(ExternalBuilding& building) {
    const auto slotId = building.SlotId;
    building.SlotId.reset();
    RemoveSlot(slotId);
    PauseConstructionIfNeeded(building);
    building.IsBroken = building.IsDeploying = false;
    UpdateBonuses(building);
}

/// Begins with the outposts of the lowest level.
int32_t ExternalBuildingsWrapper::HideExcessBuildings(DateTime time) {
    const int32_t missingSlots = GetOccupiedSlotsCount() - GetCurrentSlotsLimit();
    if (missingSlots <= 0) return 0;
    const auto buildingsByLevel = GetAllBuiltBuildings().OrderBy(
        [](const auto& building) { return std::tuple(building->ConstructionInfo->Level, *building->SlotId); });
    for (const auto& building : buildingsByLevel.Take(missingSlots)) {
        HideBuilding(*building);
        Owner().Notifications().Enqueue(New<ExternalBuildingInStorageNotification>(building), time);
    }
    TryStartPausedConstruction();  // another construction may have waited for one of the hidden outposts
    OnChanged.Enqueue();
    return missingSlots;
}

/// Stops the work on an outpost that is put into the storage. A construction or upgrade continues later, so its
/// remaining time is saved. A repair isn't continued, because an outpost in the storage is never broken. A placement
/// starts again from the beginning when the player places the outpost again.
void ExternalBuildingsWrapper::PauseConstructionIfNeeded(ExternalBuilding& building) {
    auto& construction = *building.ConstructionInfo;
    if (!construction.ConstructionFinishTime) return;
    const bool isConstruction = !building.IsBroken && !building.IsDeploying;
    if (isConstruction)
        building.ConstructionLeftTime = *construction.ConstructionFinishTime - GameData().NormalizationTime;
    construction.Finish();  // only removes the times of the work and doesn't raise the level
}

void ExternalBuildingsWrapper::TryStartPausedConstruction() {
    if (IsConstructionInProgress()) return;
    const auto building = GetAllBuildings().FirstOrDefault([](const auto& each) {
        const bool isPaused = each->ConstructionLeftTime.has_value();
        const bool isOnMap = each->SlotId.has_value();
        return isPaused && isOnMap && !each->IsBroken && !each->IsDeploying;
    });
    if (!building) return;
    auto& construction = *building->ConstructionInfo;
    const auto levelInfo = building->Type()->GetLevelInfo(construction.Level + 1);
    const DateTime finish = Normalizer::NormalizeTime(GameData().NormalizationTime + *building->ConstructionLeftTime);
    building->ConstructionLeftTime.reset();
    construction.ConstructionFinishTime = finish;
    // Some of the work was done before the pause. Set the start so that the progress bar continues where it was.
    construction.ConstructionStartTime = finish.AddMinutes(levelInfo ? -levelInfo->ConstructionMinutes : 0);
}

/// An outpost in the storage loses its cycle, and all products that the player hasn't collected.
void ExternalBuildingsWrapper::UpdateBonuses(ExternalBuilding& building) {
    const auto cycle = building.ConstructionInfo->Level > 0 ? building.BonusConstructionInfo() : nullptr;
    if (!cycle) return;
    if (!building.SlotId) return ResetFactory(building);  // the outpost is in the storage
    const DateTime now = GameData().NormalizationTime;
    if (building.IsBroken) {
        // Save the remaining time of the cycle, so that the cycle can continue after the repair.
        if (cycle->FinishTime) {
            cycle->LeftTime = *cycle->FinishTime - now;
            cycle->FinishTime.reset();
        }
        return;
    }
    // If the outpost has no room for more products, the production waits until the player collects them.
    if (building.BonusProductionLimitReached()) return;
    const bool isPaused = cycle->LeftTime.has_value();
    if (isPaused) {
        cycle->FinishTime = Normalizer::NormalizeTime(now + *cycle->LeftTime);
        cycle->LeftTime.reset();
        return;
    }
    const bool isRunning = cycle->FinishTime.has_value();
    const auto bonus = isRunning ? nullptr : GetCurrentBonus(building);
    if (!bonus) return;
    cycle->StartTime = now;
    cycle->FinishTime = Normalizer::NormalizeTime(now.AddMinutes(bonus->ConstructionMinutes));
}

/// Called when an outpost has finished a production cycle. The outpost has produced screws or a reward, and keeps them
/// until the player collects them. Products above the outpost's limit are lost.
void ExternalBuildingsWrapper::ProduceBonus(ExternalBuilding& building) {
    const auto cycle = building.BonusConstructionInfo();
    cycle->StartTime = cycle->FinishTime = std::nullopt;  // so that UpdateBonuses() starts the next cycle
    const auto bonus = GetCurrentBonus(building);
    if (!bonus || !bonus->Prize) return;
    if (const auto& factory = building.ScrewsFactory;
        factory && !factory->LimitReached(bonus->CountLimit) && bonus->Prize->ExternalBuildingScrews) {
        factory->ProducedScrews += ToInt32(*bonus->Prize->ExternalBuildingScrews);
        if (bonus->CountLimit) factory->ProducedScrews = std::min(factory->ProducedScrews, *bonus->CountLimit);
    }
    if (const auto& factory = building.UserPrizeFactory; factory && !factory->LimitReached(bonus->CountLimit)) {
        if (!factory->ProducedPrizes) factory->ProducedPrizes = List<Ref<UserPrize>>::New();
        factory->ProducedPrizes.Add(Clone(bonus->Prize));
    }
}

/// Ends the production of an outpost, and deletes the products that the player hasn't collected.
void ExternalBuildingsWrapper::ResetFactory(ExternalBuilding& building) {
    const auto cycle = building.BonusConstructionInfo();
    if (!cycle) return;
    cycle->StartTime = cycle->FinishTime = std::nullopt;
    cycle->LeftTime.reset();
    if (building.ScrewsFactory) building.ScrewsFactory->ProducedScrews = 0;
    if (building.UserPrizeFactory) building.UserPrizeFactory->ProducedPrizes = List<Ref<UserPrize>>::New();
}

}
