#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/EventSources.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NEventConstruction.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/WorkerWrapper.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"
#include "model/sector/BuildingFinishedNotification.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

namespace {

class NEventBuildingFinished : public NEventConstruction {
public:
    NEventBuildingFinished(const Ref<SceneObject>& building, DateTime time)
        : NEventConstruction(building, time), _building(building) {}

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;

private:
    void HandleNewLevel(UserEditGuard& user);
    void Reward(UserEditGuard& user) const;

    const Ref<SceneObject> _building;
};

}

Ref<INEvent> EventSources::Buildings(UserEditGuard& user, DateTime time) {
    const auto& sector = user.RawGameData()->Sector;
    const auto building = sector ? sector->GetNextFinishedBuilding(user, time) : nullptr;
    return building ? New<NEventBuildingFinished>(building, time) : nullptr;
}

/// Completes the construction, the upgrade or the repair of a building. A repair doesn't raise the building's level, so
/// it gives no reward and doesn't count for quests. Then updates what depends on the buildings: bonuses for
/// construction times, workers, and what the player can buy.
void NEventBuildingFinished::PostProcess(UserEditGuard& user, DateTime fromTime) {
    const auto type = _building->Type();
    const auto buildingInfo = type ? type->BuildingInfo : nullptr;
    auto& construction = *_building->ConstructionInfo;
    const bool isRepair =
        buildingInfo && buildingInfo->CanBeBroken && construction.Level > 0 && _building->BuildingInfo->Broken;
    if (isRepair) {
        construction.Finish();
        _building->BuildingInfo->Broken = false;
        construction.Constructible().OnConstructionFinished.Enqueue();
    } else {
        NEventConstruction::PostProcess(user, fromTime);
        HandleNewLevel(user);
    }
    user.ConstructionData()->UpdateAcceleration(user, Time());
    user.Workers().TryUpdate();
    user.Normalization().SetBuyingChanged();
    user.Sector().OnBuildingFinished.Enqueue(_building);
}

/// Handles the new level of a building. Notifies the player, gives the reward and checks the quests that require the
/// building.
void NEventBuildingFinished::HandleNewLevel(UserEditGuard& user) {
    auto& construction = *_building->ConstructionInfo;
    // Tell the player that the building is finished, by a message above the building (`ShowCompleted`) and a
    // notification. Players who have paid to finish the building at once already know this, so they get neither.
    if (_building->GraphicsInfo) _building->GraphicsInfo->ShowCompleted = !construction.InstantFinish;
    if (!construction.InstantFinish)
        user.Notifications().Enqueue(New<BuildingFinishedNotification>(UserRef(user, _building)), Time());
    construction.InstantFinish = false;

    const auto type = _building->Type();
    if (!type || !type->BuildingInfo) return;
    // A player who deletes a building and builds it again gets no second reward.
    const auto& deleted = user.RawGameData()->Sector->BuildingsDeletedByUserTypeIds;
    if (!type->BuildingInfo->NotApplyBonusForBuilding && !(deleted && deleted.Contains(type->Id))) Reward(user);

    // From a certain level on, some buildings collect resources in their own storage. Create it when they reach this
    // level.
    const auto levelInfo = type->BuildingInfo->GetLevelInfo(construction.Level);
    auto& storage = _building->BuildingInfo->LocalStorage;
    if (Features()->LocalStorage->Enabled && levelInfo && levelInfo->LocalStorageLimit && !storage)
        storage = New<Resources>();

    const int32_t slotId = _building->GraphicsInfo ? _building->GraphicsInfo->SlotId : 0;
    QuestCompletionByBuilding::TryComplete(user, type->Id, slotId, construction.Level);
    const auto questSource = New<ComplexSource>();
    questSource->SceneObject = _building;
    questSource->Count = 1;
    QuestCompletionPeriodic::TryComplete(user, PeriodicQuestPrototypeId::BuildBuilding, questSource);
    user.GlobalEvents().BuildingFinished(*_building);
}

/// Gives the player experience for the finished building, and the same number of points for skills.
void NEventBuildingFinished::Reward(UserEditGuard& user) const {
    user.Stats().ObjectFinished(*_building);
    const int32_t points = user.Experience().GetPoints(_building, /*forNextLevel=*/false);
    user.Experience().AddPoints(points, /*addToTournament=*/true);
    user.Wisdom().AddPoints(points);
}

}
