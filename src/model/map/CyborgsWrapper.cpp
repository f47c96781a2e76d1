/*
 * Combines the player's stored cyborg data with limits from the static configuration. The limits
 * grow with the player's experience bonus or buildings. Reading creates nothing in the game data:
 * without stored data, the lists are empty and today's count is 0. Only CyborgData() creates the
 * data.
 */
#include "model/map/CyborgsWrapper.h"

#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticCyborgData.h"
#include "model/config/StaticData.h"
#include "model/map/UserCyborgData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

VANTREL_USER_PART(CyborgsWrapper, UserCyborgData, "xd")

List<int64_t> CyborgsWrapper::Ids(List<int64_t> UserCyborgData::* ids) const {
    // `ids` selects a member of the data, so the four list getters share these checks for missing
    // data and a missing list.
    const auto& data = GameData().Get<UserCyborgData>();
    return data && data.Get()->*ids ? data.Get()->*ids : List<int64_t>::New();
}

List<int64_t> CyborgsWrapper::CyborgUserIds() const { return Ids(&UserCyborgData::CyborgUserIds); }
List<int64_t> CyborgsWrapper::TodayCyborgsCreatedForUserIds() const {
    return Ids(&UserCyborgData::TodayCyborgsCreatedForUserIds);
}
List<int64_t> CyborgsWrapper::MadeCyborgFromUserIds() const { return Ids(&UserCyborgData::MadeCyborgFromUserIds); }
List<int64_t> CyborgsWrapper::MadeCyborgForUserIds() const { return Ids(&UserCyborgData::MadeCyborgForUserIds); }

int32_t CyborgsWrapper::CyborgsLimit() const {
    return StaticData::Current()->CyborgData->CyborgsLimit + Owner().Experience().GetCyborgsCountBonus();
}

int32_t CyborgsWrapper::TodayCyborgsCreatedByMe() const {
    const auto& data = GameData().Get<UserCyborgData>();
    return data ? data->TodayCyborgsCreatedByMe : 0;
}

/// Some buildings raise this limit.
int32_t CyborgsWrapper::CreatedCyborgsDailyLimit() const {
    // A building without level info or without `CyborgsPerDay` adds 0. For example, a base limit
    // of 5 and buildings with 2, 1 and no value give 8.
    return StaticData::Current()->CyborgData->CyborgsCreatedDailyLimit +
           Owner().Sector().Buildings().Sum([](const auto& building) {
               const auto type = building->Type();
               const auto levelInfo =
                   type && type->BuildingInfo ? type->BuildingInfo->GetLevelInfo(building->Level()) : nullptr;
               return levelInfo ? levelInfo->CyborgsPerDay.value_or(0) : 0;
           });
}

UserCyborgData& CyborgsWrapper::CyborgData() {
    // Must stay a reference, because the assignment below stores the new object in the game data
    // through it.
    auto& data = GameData().Get<UserCyborgData>();
    if (!data) data = New<UserCyborgData>();
    return *data;
}

}
