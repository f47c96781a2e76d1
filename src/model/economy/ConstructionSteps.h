#pragma once

#include <cstdint>

#include "base/Ref.h"
#include "model/player/UndoStep.h"

namespace vantrel {

class SceneObject;
class SceneObjectType;
class UserEditGuard;

/// Functions that several commands about buildings, technologies and items use.
struct ConstructionSteps {
    /// Assigns the workers and researchers to the work in progress, and updates what the player can buy. Call this
    /// after the start or the end of a construction or research.
    static void UpdateBuying(UserEditGuard& user);
    /// Returns a step that restores the current training times and the training speed. Call this before a change of a
    /// building, because some buildings make the training faster.
    [[nodiscard]] static UndoStep KeepTrainingTimes(const UserEditGuard& user);
    /// Replaces the type of a building, for example to turn a wall into a stronger one. The building keeps its index in
    /// the scene's list of objects.
    static void ChangeType(UserEditGuard& user, const Ref<SceneObject>& building,
                           const Ref<const SceneObjectType>& type);
    static void AddConstructionBlocks(UserEditGuard& user, int32_t count);
};

}
