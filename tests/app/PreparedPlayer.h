#pragma once

#include "app/ScreenPlayer.h"
#include "json/JsonMain.h"
#include "model/alliance/AllianceGameData.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/UserHospitalData.h"
#include "model/config/BuildingTypeId.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "support/FromNames.h"

namespace vantrel {

/// Changes the player's state on the server. Call this before the player enters the game.
template <class Change>
void Prepare(ScreenPlayer& player, Change change) {
    const auto user = JsonMain::FromJsonStr<User>(player.server.Get("state.wire"));
    change(*user->GameData);
    player.server.Post("state.wire", std::string(JsonMain::ToJsonStr(user)));
}
/// Gives the player's alliance six members who can take part in its joint attacks.
inline void AddAllies(const ScreenPlayer& player) {
    player.server.Post("alliance", NamesToJson(R"({"MembershipData":{"MembersLimit":20,"Members":[
        {"UserId":1001,"RankId":80},{"UserId":1002,"RankId":10},{"UserId":1003,"RankId":80},
        {"UserId":1004,"RankId":80},{"UserId":1005,"RankId":80},{"UserId":1006,"RankId":80}]}})",
                                               *TypeOf<AllianceGameData>));
}
/// Adds a building of level 1 to the base.
inline void Build(UserGameData& data, int32_t typeId, int32_t slotId) {
    const auto building = New<SceneObject>();
    building->Id = 1000 + typeId;
    building->TypeId = typeId;
    building->ConstructionInfo = New<ConstructionObjInfo>();
    building->ConstructionInfo->Level = 1;
    building->BuildingInfo = New<BuildingObjInfo>();
    building->GraphicsInfo = New<GraphicsObjInfo>();
    building->GraphicsInfo->SlotId = slotId;
    data.Sector->SectorScene->SceneObjects.Add(building);
}

/// Adds a hospital and lost troops that the player can revive there.
inline void LoseTroops(UserGameData& data, std::initializer_list<LossesType> types) {
    Build(data, BuildingTypeId::BuildingIdHospital, 12);
    data.HospitalData = New<UserHospitalData>();
    data.HospitalData->ResurrectionKits = List<Ref<ResurrectionKit>>::New();
    for (const auto type : types) {
        const auto kit = New<ResurrectionKit>();
        kit->LossesType = type;
        kit->LossesDate = data.NormalizationTime;
        kit->ExpirationDate = data.NormalizationTime + TimeSpan::FromHours(30);
        kit->Losses = New<Troops>(1, 20);
        kit->Losses->AddTroops(5, 4);
        data.HospitalData->ResurrectionKits.Add(kit);
    }
}

}
