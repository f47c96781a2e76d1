#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class Scene;
class SceneObject;
class UserEditGuard;

/// The player's base.
class Sector : public Object {
    VANTREL_OBJECT(Sector)
    String Name;  // also used as the player's name
    String Avatar;  // index of an `AvatarInfo`
    String CountryCode;
    Ref<Scene> SectorScene;
    List<int64_t> BuildingRepairedByUserIds;
    List<int64_t> BuildingRepairedForUserIds;
    List<int64_t> BuildingsDeletedByUserTypeIds;  // building one of these types again gives no experience
    int64_t LastResourceBuildingClickId = 0;
    int32_t TotalBoughtExtensionPacks = 0;
    List<int32_t> Slots;  // slots that the player owns

    /// Merges a newer version from the server. Doesn't change `Slots`, because the client itself adds the slots that
    /// the player buys.
    void Update(UserEditGuard& user, const Ref<Sector>& other);
    /// Returns the building that is finished first, and sets `time` to the moment when it is finished. Returns null if
    /// no building is finished at `time` or earlier.
    Ref<SceneObject> GetNextFinishedBuilding(const UserEditGuard& user, DateTime& time) const;
};

}
