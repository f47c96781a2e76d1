#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Ref.h"
#include "model/player/UndoStep.h"

namespace vantrel {

class LocalNotification;
class SceneObject;
class SceneObjectType;
class UserEditGuard;

/// What the commands about buildings, technologies and items have in common.
struct ConstructionSteps {
    /// After a change of what is under construction: who works on it, and what can be bought now.
    static void UpdateBuying(UserEditGuard& user);
    /// The first step of whatever works the bonuses out anew. Barracks that are being rebuilt stop speeding up the
    /// training with that, and its undo alone wouldn't bring that back.
    [[nodiscard]] static UndoStep KeepTraining(const UserEditGuard& user);
    /// It becomes another building in the same place.
    static void ChangeType(UserEditGuard& user, const Ref<SceneObject>& building,
                           const Ref<const SceneObjectType>& type);
    static void AddConstructionBlocks(UserEditGuard& user, int32_t count);

    /// With which the device tells the player that the object is finished.
    static Ref<LocalNotification> GetReminder(const SceneObject& object, DateTime finish);
};

}
