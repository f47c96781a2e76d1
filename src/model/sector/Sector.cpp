#include "model/sector/Sector.h"

#include "base/Register.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/FindNextDue.h"
#include "model/player/SceneObject.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/Scene.h"
#include "model/sector/SectorNotifications.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

VANTREL_TYPE(Sector, Object, "Assets.Core.Model.Gameplay.Sector.Sector",
    FIELD(Name, "i"),
    FIELD(Avatar, "a"),
    FIELD(CountryCode, "x"),
    FIELD(SectorScene, "s"),
    FIELD(BuildingRepairedByUserIds, "f"),
    FIELD(BuildingRepairedForUserIds, "o"),
    FIELD(BuildingsDeletedByUserTypeIds, "r"),
    FIELD(LastResourceBuildingClickId, "c"),
    FIELD(TotalBoughtExtensionPacks, "b"),
    FIELD(Slots, "t"))

void Sector::Update(UserEditGuard& user, const Ref<Sector>& other) {
    const bool nameChanged = UpdatableUtils::Update(Name, other->Name);
    const bool avatarChanged = UpdatableUtils::Update(Avatar, other->Avatar);
    const bool countryChanged = UpdatableUtils::Update(CountryCode, other->CountryCode);
    if (nameChanged) user.Notifications().Enqueue(New<NickChangedNotification>());
    if (avatarChanged) user.Notifications().Enqueue(New<AvatarChangedNotification>());
    if (nameChanged || avatarChanged || countryChanged) user.Sector().OnUserInfoChanged.Enqueue();
    UpdatableUtils::Update(user, SectorScene, other->SectorScene);
    BuildingRepairedByUserIds = other->BuildingRepairedByUserIds;
    BuildingRepairedForUserIds = other->BuildingRepairedForUserIds;
    BuildingsDeletedByUserTypeIds = other->BuildingsDeletedByUserTypeIds;
    LastResourceBuildingClickId = other->LastResourceBuildingClickId;
    TotalBoughtExtensionPacks = other->TotalBoughtExtensionPacks;
}

Ref<SceneObject> Sector::GetNextFinishedBuilding(const UserEditGuard& user, DateTime& time) const {
    if (!SectorScene) return nullptr;
    return FindNextDue(
        user, SectorScene->SceneObjects,
        [](const SceneObject& object) {
            const bool isBuilding = object.IsBuilding() && object.ConstructionInfo;
            return isBuilding ? object.ConstructionInfo->ConstructionFinishTime : std::nullopt;
        },
        time);
}

}
