/*
 * Registers the fields of the base under short keys, merges a newer state into it, and finds the
 * building that is finished next. Update() compares the name, avatar and flag to decide whom to
 * notify, copies the ids and counters directly, and leaves the objects to the merge of the scene.
 */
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

VANTREL_TYPE(Sector, Object,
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

/// Notifies the player if the name or the avatar has changed.
void Sector::Update(UserEditGuard& user, const Ref<Sector>& other) {
    // All three results are stored first. If the calls stood in the `||` below, the first change
    // would skip the remaining updates.
    const bool hasNameChanged = UpdatableUtils::Update(Name, other->Name);
    const bool hasAvatarChanged = UpdatableUtils::Update(Avatar, other->Avatar);
    const bool hasCountryChanged = UpdatableUtils::Update(CountryCode, other->CountryCode);
    if (hasNameChanged) user.Notifications().Enqueue(New<NickChangedNotification>());
    if (hasAvatarChanged) user.Notifications().Enqueue(New<AvatarChangedNotification>());
    // A new flag alone raises this event, but enqueues no notification.
    if (hasNameChanged || hasAvatarChanged || hasCountryChanged) user.Sector().OnUserInfoChanged.Enqueue();
    UpdatableUtils::Update(user, SectorScene, other->SectorScene);
    BuildingRepairedByUserIds = other->BuildingRepairedByUserIds;
    BuildingRepairedForUserIds = other->BuildingRepairedForUserIds;
    BuildingsDeletedByUserTypeIds = other->BuildingsDeletedByUserTypeIds;
    // Clicks with an id up to this value count as received. If it is 7,
    // SectorWrapper::ApplyClickedBuildings() drops the clicks 6 and 7 and keeps 8.
    LastResourceBuildingClickId = other->LastResourceBuildingClickId;
    TotalBoughtExtensionPacks = other->TotalBoughtExtensionPacks;
}

Ref<SceneObject> Sector::GetNextFinishedBuilding(const UserEditGuard& user, DateTime& time) const {
    // Without a scene, `time` stays as the caller set it.
    if (!SectorScene) return nullptr;
    return FindNextDueAndTime(
        user, SectorScene->SceneObjects,
        [](const SceneObject& object) {
            // Other objects give no time, so they can't be the next one due.
            const bool isBuilding = object.IsBuilding() && object.ConstructionInfo;
            return isBuilding ? object.ConstructionInfo->ConstructionFinishTime : std::nullopt;
        },
        time);
}

}
