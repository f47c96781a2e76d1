#pragma once

#include "base/Ref.h"

namespace vantrel {

class QuestCompletionByTroops;
class QuestState;
class SceneObject;
class TroopsOrder;
class UserReadGuard;

/// Finds the object that a quest is about. If the player doesn't own the object yet, the functions return an object
/// that the player can buy, or null if it isn't for sale.
class RequiredSceneObjectHelper {
public:
    static Ref<SceneObject> GetRequiredSceneObject(const UserReadGuard& user, const QuestState& state);
    /// Returns the building that the player must build or upgrade for the quest.
    static Ref<SceneObject> GetConstructionQuestSceneObject(const UserReadGuard& user, const QuestState& state);
    static Ref<SceneObject> GetTechnologyQuestSceneObject(const UserReadGuard& user, const QuestState& state);
    /// Returns the training order that the quest is waiting for. Returns null if there is none, or if the quest
    /// requires only a single soldier.
    static Ref<TroopsOrder> GetRequiredOrder(const UserReadGuard& user, const QuestCompletionByTroops& troops);
};

}
